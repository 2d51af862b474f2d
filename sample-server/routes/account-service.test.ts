import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from '../start';

let server: SampleServer;
beforeAll(async () => {
  server = await startSampleServer({ email: 'Mei@a.example', password: 'right' });
});
afterAll(() => server.close());

/** A fake browser that stores its cookie and the latest token. */
class Browser {
  cookie = '';
  token = '';

  async send(path: string, body?: object) {
    const response = await fetch(`${server.services.api}/quorindale${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { cookie: this.cookie, 'x-csrf-token': this.token },
      body: body && JSON.stringify(body),
    });
    this.cookie ||= response.headers.get('set-cookie')?.split(';')[0] ?? '';
    const answer = await response.json();
    this.token = answer.Result?.CSRFToken ?? this.token;
    return { ...answer, status: response.status };
  }

  async signIn(password = 'right') {
    await this.send('/auth/api/quorindale/auth/GetSession');
    const credentials = { Email: 'mei@a.example', Password: password };
    return this.send('/auth/api/quorindale/auth/Login', credentials);
  }
}

const control = (body: object) =>
  fetch(`${server.control}/account`, { method: 'POST', body: JSON.stringify(body) });
const errorCode = (code: string) => ({ ResponseMetadata: { Error: { Code: code } } });

test('A signed-in account finds its libraries, spaces and users, and a key that works', async () => {
  const browser = new Browser();
  await browser.signIn();
  const call = async (action: string, body: object) =>
    (await browser.send(`/api/quorindale/${action}`, body)).Result;
  const [{ ResourceID }] = (await call('ListQuorindaleCollections', { Limit: 200, Page: 1 })).Collections;
  const [{ QuorindaleAccountID }] = (await call('ListQuorindaleAccounts', { ResourceID })).AccountList;
  const scope = { ResourceID, QuorindaleAccountID };
  const [{ UserID }] = (await call('ListQuorindaleCollectionUser', scope)).Users;
  const { ApiKey } = await call('GetQuorindaleCollectionUserAccess', { ...scope, UserID });
  expect(ApiKey).toBe(server.apiKey);
  const { result } = await browser.send('/api/v1/fs/stat?uri=halvet://~');
  expect(result.uri).toBe(`halvet://user/${UserID}`);
});

test('A watch that is changed by the member API is changed for the REST API', async () => {
  const browser = new Browser();
  await browser.signIn();
  const { Result } = await browser.send('/api/quorindale/ListQuorindaleWatches', { ActiveOnly: false });
  const { TaskID } = Result.WatchList[0];
  await browser.send('/api/quorindale/UpdateQuorindaleWatch', { TaskID, IsActive: false, WatchInterval: 5 });
  const { result } = await browser.send('/api/v1/watches');
  expect(result[0]).toMatchObject({ task_id: TaskID, is_active: false, watch_interval: 5 });
});

test('Wrong passwords, stale tokens and expired sessions are told apart', async () => {
  const browser = new Browser();
  expect(await browser.signIn('wrong')).toMatchObject({ status: 401, ...errorCode('LoginFailed') });
  expect((await browser.signIn()).status).toBe(200);

  await control({ renewTokens: true });
  const activity = '/auth/api/quorindale/auth/ReportSessionActivity';
  expect(await browser.send(activity, {})).toMatchObject(errorCode('CsrfInvalid'));
  await browser.send('/auth/api/quorindale/auth/GetSession');
  expect((await browser.send(activity, {})).status).toBe(200);

  await control({ expireSessions: true, password: 'new' });
  expect(await browser.send(activity, {})).toMatchObject({ status: 401, ...errorCode('SessionInvalid') });
  expect((await browser.send('/api/v1/fs/stat?uri=halvet://~')).status).toBe(401);
  expect((await new Browser().signIn()).status).toBe(401);
  expect((await new Browser().signIn('new')).status).toBe(200);
});
