/*
 * Sends authenticated requests to the API of a sample server. Uploads go through `result`, which
 * parses the answer and throws on failure, and `result` goes through `send`.
 */
import type { SampleServer } from '../start';

export const TEST_KEY = 'kx-test-key';

/** Calls the API as the main user. */
export class TestClient {
  constructor(
    readonly server: Pick<SampleServer, 'services'>,
    readonly apiKey = TEST_KEY,
  ) {}

  send(
    method: string,
    path: string,
    body?: unknown,
    headers: Record<string, string> = {},
  ): Promise<Response> {
    // Caller headers are spread last, so they can replace the authorization. A form goes out
    // unserialized, which lets `fetch` set the multipart boundary.
    return fetch(this.server.services.api + path, {
      method,
      headers: { authorization: `Bearer ${this.apiKey}`, ...headers },
      body: body instanceof FormData ? body : body === undefined ? undefined : JSON.stringify(body),
    });
  }

  /** Returns the result of a call that must succeed. */
  async result(method: string, path: string, body?: unknown, headers?: Record<string, string>) {
    const response = await this.send(method, path, body, headers);
    // Reading text first lets the error quote the whole answer; a body that isn't JSON already
    // throws in the parse.
    const text = await response.text();
    const answer = JSON.parse(text);
    if (response.status !== 200 || answer.status !== 'ok') throw new Error(`${method} ${path}: ${text}`);
    return answer.result;
  }

  async upload(content: string | Uint8Array<ArrayBuffer>, name: string): Promise<string> {
    const form = new FormData();
    form.append('file', new File([content], name));
    return (await this.result('POST', '/api/v1/resources/temp_upload', form)).temp_file_id;
  }
}
