import type { SyncStoreServices } from '@main/features/activity/commit/session-sync-store';
import type { KeyTrace } from '@main/features/credentials/known-keys';
import type { SyncTarget } from '@shared/connections';
import type { Fault } from '../../../../../sample-server/control/faults';
import { type SampleServer, startSampleServer } from '../../../../../sample-server/start';
import { TEST_KEY, TestClient } from '../../../../../sample-server/testing/test-client';

type Connection = NonNullable<SyncStoreServices['workbenchAuth']>;

/** For tests: a connection to a sample server of its own. */
export class TestConnection implements Connection {
  readonly client: TestClient;
  target: SyncTarget;
  knownKeys: readonly KeyTrace[] = [];

  private constructor(readonly server: SampleServer) {
    this.client = new TestClient(server);
    const baseUrl = server.services.api;
    this.target = { connected: true, mode: 'api-key', targetKey: 'ada', baseUrl, apiKey: TEST_KEY };
  }

  static async open(): Promise<TestConnection> {
    return new TestConnection(await startSampleServer({ apiKey: TEST_KEY, taskStageMs: 1 }));
  }

  getActiveSyncTarget = async () => this.target;

  resolveCurrentApiKeyForAgent = async () => null;

  readKnownKeys = async () => this.knownKeys;

  proxyFetch: Connection['proxyFetch'] = async ({ method, path, body }, { targetKey } = {}) => {
    if (targetKey !== this.target.targetKey) throw new Error('another account');
    const response = await this.client.send(method, path, body ? JSON.parse(body) : undefined);
    const { status, statusText } = response;
    return { status, statusText, headers: {}, bodyText: await response.text() };
  };

  /** Makes the next matching request fail. */
  async fail(fault: Fault): Promise<void> {
    await this.control('POST', '/faults', { times: 1, ...fault });
  }

  async control(method: string, path: string, body?: object): Promise<unknown> {
    const response = await fetch(this.server.control + path, { method, body: body && JSON.stringify(body) });
    return response.json();
  }
}
