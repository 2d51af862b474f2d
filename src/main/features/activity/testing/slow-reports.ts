import { fieldsOf, recordsIn } from '@shared/untyped-input';
import type { TestConnection } from './connection';

const ARCHIVE = /sessions\/([^/]+)\/(?:history|archives)\/archive_(\d+)/;

/**
 * For tests: a connection whose server hasn't ended the latest extractions yet, as far as the client can see. A real one
 * takes a minute for each.
 */
export class SlowReports {
  /** For each server session, the number of archives whose end is reported. Undefined if all are. */
  reported: Record<string, number> | undefined;

  constructor(private readonly connection: TestConnection) {}

  getActiveSyncTarget = () => this.connection.getActiveSyncTarget();

  resolveCurrentApiKeyForAgent = () => this.connection.resolveCurrentApiKeyForAgent();

  readKnownKeys = () => this.connection.readKnownKeys();

  proxyFetch: TestConnection['proxyFetch'] = async (request, options) => {
    const response = await this.connection.proxyFetch(request, options);
    if (request.path.includes('/archives/') && !this.#isReported(request.path)) {
      return { ...response, bodyText: response.bodyText.replace('"failed"', '"running"') };
    }
    if (!request.path.startsWith('/api/v1/tasks?')) return response;
    const body = fieldsOf(JSON.parse(response.bodyText));
    const isReported = (task: object) => this.#isReported(JSON.stringify(task));
    const result = recordsIn(body.result as unknown[]).filter(isReported);
    return { ...response, bodyText: JSON.stringify({ ...body, result }) };
  };

  #isReported(text: string): boolean {
    const [, sessionId = '', number] = ARCHIVE.exec(text) ?? [];
    return !this.reported || Number(number) <= (this.reported[sessionId] ?? 0);
  }
}
