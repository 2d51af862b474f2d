import type { Call } from '../http/call';

/** A request that reached the server, as a test reads it back. */
export interface RecordedRequest {
  service: string;
  method: string;
  path: string;
  query: Record<string, string | string[]>;
  headers: Record<string, string | string[] | undefined>;
  /** The body's text, or only its size for an upload. */
  body: string;
  arrivedAt: string;
  /** Absent while the response is in progress. */
  end?: 'answered' | 'broken off';
  status?: number;
}

const KEPT_REQUESTS = 3000;
const KEPT_BODY_BYTES = 1024 * 1024;

export class Recorder {
  requests: RecordedRequest[] = [];

  arrived(service: string, call: Call) {
    const request: RecordedRequest = {
      service,
      method: call.method,
      path: call.path,
      query: Object.fromEntries(
        [...new Set(call.query.keys())].map((name) => {
          const values = call.query.getAll(name);
          return [name, values.length > 1 ? values : values[0]!];
        }),
      ),
      headers: call.headers,
      body: call.headers['content-type']?.startsWith('multipart/')
        ? `${call.body.length} bytes`
        : call.body.toString('utf8', 0, KEPT_BODY_BYTES),
      arrivedAt: new Date().toISOString(),
    };
    this.requests = [...this.requests.slice(1 - KEPT_REQUESTS), request];
    call.ended.then(({ status, complete }) => {
      request.end = complete ? 'answered' : 'broken off';
      request.status = status;
    });
  }
}
