import type { Fault } from '../control/faults';
import type { RecordedRequest } from '../control/recorder';
import type { SampleServerRecord } from '../server-record';

/** The sample server's switches for tests: injects faults and lists the requests that arrived. */
export class ServerControl {
  constructor(readonly server: Pick<SampleServerRecord, 'control'>) {}

  async addFault(fault: Fault): Promise<void> {
    await this.post('/faults', fault);
  }

  /** Lists the faults that still await a request. */
  async faults(): Promise<Fault[]> {
    return (await fetch(`${this.server.control}/faults`)).json();
  }

  /** Lists the recorded requests whose path, with its query, contains `path`. */
  async requests(path = ''): Promise<RecordedRequest[]> {
    return (await fetch(`${this.server.control}/requests?${new URLSearchParams({ path })}`)).json();
  }

  /** Removes all faults and forgets the recorded requests. */
  async reset(): Promise<void> {
    for (const path of ['/faults', '/requests'])
      await fetch(this.server.control + path, { method: 'DELETE' });
  }

  post(path: string, body: object): Promise<Response> {
    return fetch(this.server.control + path, { method: 'POST', body: JSON.stringify(body) });
  }
}
