/*
 * Starts one sample server for all tests here and checks its endpoints over HTTP in three tables.
 * The first walks through the API in order, each row building on the state that earlier rows left
 * behind. The second asks the services for single documents, and the third checks how bad calls
 * are refused. Expected values are mostly patterns built from the small matchers below, so that
 * generated ids, times and scores can vary while fixed names and counts cannot.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from './start';
import { TEST_KEY, TestClient } from './testing/test-client';

const HOME = 'halvet://user/lin.yue';
/**
 * A head with name and description between dashes, then the body. The name decides where the skill
 * is stored, so the row that adds it expects a URI ending in `/skills/tides`. The validation row
 * sends a text without a head instead and expects an error for the rule `name`.
 */
const SKILL = '---\nname: tides\ndescription: Reads tide tables\n---\n\n# Tides\n';
/**
 * Checks only the shape: a date, a `T` and a final `Z`, so a time with an offset such as `+08:00`
 * fails. The schedule row has a narrower pattern of its own, since hour 9 there must come back as
 * 01:00, eight hours earlier.
 */
const ISO_TIME = /^\d{4}-\d\d-\d\dT.*Z$/;

let server: SampleServer;
let client: TestClient;
beforeAll(async () => {
  // The three lines tell the two ways of counting apart. Reading with offset 1 and limit 1 must
  // give `second`, as offsets start at 0, while the grep row expects the same line as number 2.
  // The copy row needs this file as well.
  const file = { uri: 'halvet://~/resources/plan.md', content: 'first\nsecond\nthird\n' };
  // The key is set explicitly because the table of services below sends the same one itself.
  server = await startSampleServer({ apiKey: TEST_KEY, taskStageMs: 0, content: [file] });
  client = new TestClient(server);
});
afterAll(() => server.close());

/**
 * Describes any directory entry by the types of its members. The row that lists the root spreads
 * it and then sets `uri` again; the later member wins, so that one value is fixed.
 */
const entry = { uri: expect.any(String), name: expect.any(String), isDir: expect.any(Boolean) };
/**
 * Accepts every status a task can show in these rows, so that a row does not depend on how far the
 * task has come when it is read.
 */
const taskStatus = expect.stringMatching(/^(pending|running|cancelling|completed|failed|cancelled)$/);
const task = { task_id: expect.any(String), task_type: expect.any(String), status: taskStatus };
/**
 * Passes if at least one element, at any position, has these members. Further elements and members
 * are ignored. A row that must fix the number of elements writes a plain array instead, as the
 * task row does with `[has(task)]`, which allows exactly one.
 */
const some = (item: object) => expect.arrayContaining([expect.objectContaining(item)]);
/**
 * Tolerates further members at its own level only. A plain object nested inside must match in
 * full, which is why rows with deeper answers nest another `has`, and why an expectation without
 * it, such as `{ message_count: 1 }`, allows nothing else.
 */
const has = (members: object) => expect.objectContaining(members);
/**
 * Encoded as a whole, so its colon and slashes cannot be misread in a query. The row on versions
 * appends a slash and an encoded file name, and a raw slash is allowed in a query value.
 */
const wiki = encodeURIComponent('halvet://resources/wiki');
/**
 * `encodeURIComponent` leaves `~` alone, so the server still receives the short form of the home
 * directory.
 */
const experience = encodeURIComponent('halvet://~/memories/experiences/retry-with-a-budget.md');

// One walk through the API: later rows use what earlier ones made.
test.each<[request: string, body: unknown, result: unknown]>([
  ['GET /api/v1/system/status', undefined, has({ user: 'lin.yue' })],
  ['GET /api/v1/fs/ls?uri=halvet://&output=agent', undefined, some({ ...entry, uri: 'halvet://resources' })],
  [
    'GET /api/v1/fs/tree?uri=halvet://~/sessions/&level_limit=1',
    undefined,
    some({ rel_path: expect.any(String) }),
  ],
  [
    'GET /api/v1/fs/stat?uri=halvet://~',
    undefined,
    has({ uri: HOME, isDir: true, modTime: expect.stringMatching(ISO_TIME) }),
  ],
  [`GET /api/v1/fs/attrs?uri=${wiki}`, undefined, has({ attrs: has({ tags: ['compile_target=true'] }) })],
  [
    `GET /api/v1/fs/attrs?uri=${experience}`,
    undefined,
    has({
      attrs: has({
        memory: {
          links: some({
            link_type: 'derived_from',
            to_uri: expect.stringMatching(`^${HOME}/memories/trajectories/`),
          }),
        },
      }),
    }),
  ],
  ['POST /api/v1/fs/mkdir', { uri: 'halvet://~/new/', description: 'A place' }, { uri: `${HOME}/new` }],
  [
    'POST /api/v1/fs/cp',
    { from_uri: 'halvet://~/resources/plan.md', to_uri: 'halvet://~/new/a.md' },
    has({}),
  ],
  ['POST /api/v1/fs/mv', { from_uri: 'halvet://~/new/a.md', to_uri: 'halvet://~/new/b c.md' }, has({})],
  ['DELETE /api/v1/fs?uri=halvet://~/new/b%20c.md&wait=true', undefined, has({})],
  [
    'DELETE /api/v1/fs?uri=halvet://~/new&recursive=true&wait=false',
    undefined,
    has({ task_id: expect.any(String) }),
  ],
  ['GET /api/v1/content/read?uri=halvet://~/resources/plan.md&offset=1&limit=1', undefined, 'second\n'],
  ['GET /api/v1/content/abstract?uri=halvet://resources', undefined, expect.stringContaining('Skerryway')],
  [
    'GET /api/v1/content/overview?uri=halvet://~/privacy',
    undefined,
    `# ${HOME}/privacy\n\n[Directory overview is not ready]`,
  ],
  [
    'POST /api/v1/content/write',
    { uri: 'halvet://~/w.md', content: 'x', mode: 'create' },
    has({ vector_status: 'completed' }),
  ],
  [
    'POST /api/v1/content/reindex',
    { uri: 'halvet://~/w.md', wait: false },
    has({ task_id: expect.any(String) }),
  ],
  [
    'POST /api/v1/search/find',
    { query: 'settlement', limit: 20, target_uri: 'halvet://' },
    has({
      resources: some({ uri: expect.any(String), level: expect.any(Number), score: expect.any(Number) }),
    }),
  ],
  [
    'POST /api/v1/search/search',
    { query: 'gate', mode: 'context' },
    { rendered: expect.stringContaining('halvet://') },
  ],
  [
    'POST /api/v1/search/find',
    { query: '', target_uri: 'halvet://resources/wiki', tags: ['has_conflict=true'], level: 2, limit: 100 },
    has({ total: 1, resources: [has({ uri: 'halvet://resources/wiki/支付回调.md', level: 2 })] }),
  ],
  [
    'POST /api/v1/search/grep',
    {
      pattern: 'SEC.ND',
      node_limit: 20,
      uri: ['halvet://~/resources', 'halvet://~/nowhere'],
      case_insensitive: true,
    },
    has({ matches: some({ uri: `${HOME}/resources/plan.md`, line: 2, content: 'second' }) }),
  ],
  [
    'POST /api/v1/search/glob',
    { pattern: '**/[wW]ik*', node_limit: 20, uri: 'halvet://' },
    { matches: ['halvet://resources/wiki/'] },
  ],
  [
    'POST /api/v1/sessions',
    { session_id: 'cc-1', auto_commit_policy: null },
    has({ session_id: 'cc-1', message_count: 0 }),
  ],
  [
    'GET /api/v1/sessions',
    undefined,
    some({ session_id: 'cc-1', uri: `${HOME}/sessions/cc-1`, commit_count: 0 }),
  ],
  ['PATCH /api/v1/sessions/cc-1', { title: 'Tides' }, has({ title: 'Tides' })],
  ['PATCH /api/v1/sessions/cc-1/config', { auto_commit_policy: null }, has({ session_id: 'cc-1' })],
  [
    'POST /api/v1/sessions/cc-1/messages',
    { role: 'user', content: 'Remember the tides.' },
    { message_count: 1 },
  ],
  [
    'POST /api/v1/sessions/cc-1/messages/batch',
    { messages: [{ role: 'assistant', parts: [{ type: 'text', text: 'Yes' }] }] },
    has({ message_count: 2 }),
  ],
  [
    'GET /api/v1/sessions/cc-1/context?token_budget=128000',
    undefined,
    has({ messages: some({ role: 'user' }) }),
  ],
  [
    'POST /api/v1/sessions/cc-1/commit',
    { keep_recent_count: 0 },
    has({ status: 'accepted', task_id: expect.any(String) }),
  ],
  ['POST /api/v1/sessions/cc-1/commit', {}, { status: 'skipped', reason: 'no_messages' }],
  ['GET /api/v1/sessions/cc-1', undefined, has({ commit_count: 1, message_count: 0 })],
  ['GET /api/v1/sessions/cc-1/archives/archive_001', undefined, has({ status: taskStatus })],
  ['DELETE /api/v1/sessions/cc-1', undefined, has({})],
  ['GET /api/v1/tasks?task_type=session_commit&resource_id=cc-1&limit=1', undefined, [has(task)]],
  [
    'POST /api/v1/resources',
    { path: 'https://a.example/tides.html', wait: true },
    has({ root_uri: 'halvet://resources/tides.md', status: 'completed' }),
  ],
  [
    'POST /api/v1/skills/validate',
    { data: '# No head' },
    has({ valid: false, errors: some({ rule: 'name' }) }),
  ],
  [
    'POST /api/v1/skills',
    { data: SKILL, wait: true },
    has({ root_uri: `${HOME}/skills/tides`, uri: `${HOME}/skills/tides` }),
  ],
  [
    `GET /api/v1/snapshot/versions?uri=${wiki}/${encodeURIComponent('旧版对账流程.md')}&limit=100`,
    undefined,
    has({
      versions: some({
        oid: expect.stringMatching(/^[0-9a-f]{40}$/),
        committer: has({ time_seconds: expect.any(Number) }),
      }),
    }),
  ],
  [
    'GET /api/v1/snapshot/log?paths=halvet://~/w.md&limit=500',
    undefined,
    [has({ message: expect.any(String) })],
  ],
  [
    'GET /api/v1/compile/configs?limit=20',
    undefined,
    has({ configs: some({ compile_name: 'Skerryway wiki', auto_update: true }) }),
  ],
  [
    'GET /api/v1/compile/config?compile_name=Skerryway%20wiki',
    undefined,
    has({ to: 'halvet://resources/wiki' }),
  ],
  [
    'GET /api/v1/compile/runs?compile_name=Skerryway%20wiki&limit=2',
    undefined,
    has({
      runs: [has({ status: 'completed', meta: has({ trigger: 'scheduled' }) }), has({ status: 'failed' })],
      next_cursor: '2',
    }),
  ],
  [
    'POST /api/v1/compile/create',
    {
      compile_name: 'tides',
      from: ['halvet://~/resources'],
      to: 'halvet://~/compile/tides',
      skill: 'halvet://s',
      args: { auto_update: false },
    },
    has({ compile_name: 'tides', task_first_create_time: null }),
  ],
  [
    'POST /api/v1/compile/config/update',
    {
      compile_name: 'tides',
      from: ['halvet://~/resources'],
      to: 'halvet://~/compile/tides',
      skill: 'halvet://s',
      args: {},
      instruction: 'short',
      auto_update: true,
      update_schedule: { frequency: 'weekly', hour: 9, minute: 0, weekday: 1 },
    },
    has({ instruction: 'short', next_triggered_slot: expect.stringMatching(/T01:00:00/) }),
  ],
  ['POST /api/v1/compile', { compile_name: 'tides' }, has({ task_id: expect.any(String) })],
  [
    'GET /api/v1/watches',
    undefined,
    some({ task_id: expect.any(String), is_active: true, watch_interval: 60 }),
  ],
  [
    'GET /api/v1/acl?uri=halvet://resources/wiki',
    undefined,
    has({ uri: 'halvet://resources/wiki', acl_mode: 'none' }),
  ],
  [
    'PUT /api/v1/acl',
    {
      uri: 'halvet://resources/wiki',
      acl_mode: 'inherit',
      entries: [{ principal: 'user:mara', level: 'manage' }],
    },
    has({
      uri: 'halvet://resources/wiki',
      effective_entries: some({ principal: 'user:mara', level: 'manage' }),
    }),
  ],
  [
    'GET /api/v1/admin/accounts/a/users?query=ma&page=1&limit=20',
    undefined,
    { users: [has({ user_id: 'mara' })], total: 1 },
  ],
  ['GET /api/v1/admin/accounts/a/groups', undefined, some({ group_id: 'engineering' })],
  ['GET /api/v1/privacy-configs/credential/github/fields', undefined, has({ fields: has({}) })],
  [
    'POST /api/v1/privacy-configs/scan',
    { uri: 'halvet://~/resources', fix: false },
    has({ findings: expect.any(Array) }),
  ],
  [
    `GET /api/v1/agent-evolution/experiences/outcomes?experience_uri=${experience}`,
    undefined,
    { outcome_distribution: some({ outcome: 'success', count: expect.any(Number) }) },
  ],
  [
    `GET /api/v1/agent-evolution/experiences/trajectories?experience_uri=${experience}&offset=0&limit=5`,
    undefined,
    has({ items: some({ name: expect.any(String) }), total: expect.any(Number), has_more: true }),
  ],
  ['POST /bot/v1/sessions/cc-1/steer', { message: 'And?' }, { accepted: false }],
  ['POST /bot/v1/sessions/cc-1/interrupt', undefined, null],
])('%s', async (request, body, expected) => {
  // Splits at every space and keeps the first two parts, so a space in an address has to be
  // written as `%20`. The move row can name `b c.md` plainly, since it sends the name in a JSON
  // body, but the row that deletes the file must ask for `b%20c.md`.
  const [method, path] = request.split(' ') as [string, string];
  // A row run alone or moved can fail for lack of what came before. Session `cc-1` starts with 0
  // messages, gets one, then a second from the batch. The commit keeps 0 of them, so the next
  // commit is skipped for `no_messages`, and the session then reads back with 1 commit and 0
  // messages. Only after that is it deleted, while its commit task must still be found.
  expect(await client.result(method, path, body)).toEqual(expected);
});

// The first column is typed by the server's own `services`, so a misspelt or removed service fails
// to compile.
test.each<[service: keyof SampleServer['services'], path: string, expected: unknown]>([
  ['api', '/health', has({ status: 'ok', healthy: true, version: expect.any(String), user_id: 'lin.yue' })],
  ['api', '/quorindale/health', has({ status: 'ok' })],
  [
    'documentation',
    '/dl/releases/latest/channels.json',
    { harnesses: has({ 'mosk-cn': { plugin_version: expect.any(String) } }) },
  ],
  [
    'documentationMirror',
    '/dl/plugins/claude/marketplace.json',
    { plugins: some({ name: 'quorindale-memory' }) },
  ],
  [
    'documentation',
    '/agents/zh/agent-connect.v1.json',
    has({ version: 1, mainstream: some({ id: 'codex' }), custom: some({ id: 'mcp' }) }),
  ],
  ['updates', '/api/sdk/check_update?pid=p&branch=release&buildId=&uid=', has({ err_code: 0 })],
  [
    'monitoring',
    '/monitor_web/settings/browser-settings?bid=b&store=1',
    has({ data: has({ refresh_after: 600 }) }),
  ],
])('%s answers %s', async (service, path, expected) => {
  // These calls use plain `fetch` instead of the test client, so they have to add the key
  // themselves. It goes to each service alike.
  const headers = { authorization: `Bearer ${TEST_KEY}` };
  // Each service has its own base address, and the path is simply appended, so it must begin with
  // a slash.
  const response = await fetch(server.services[service] + path, { headers });
  expect(await response.json()).toEqual(expected);
});

// Each row is sent with GET, so the one for another method only needs an endpoint that the walk
// above calls with POST. A missing file and an unknown endpoint share status and code, and the
// title tells them apart when a row fails.
test.each([
  ['without a key', '/api/v1/fs/ls?uri=halvet://', { authorization: '' }, 401, 'UNAUTHENTICATED'],
  ['of a missing file', '/api/v1/content/read?uri=halvet://~/none.md', {}, 404, 'NOT_FOUND'],
  ['of a denied directory', '/api/v1/fs/ls?uri=halvet://resources/people', {}, 403, 'PERMISSION_DENIED'],
  ['of something else than an address', '/api/v1/fs/stat?uri=plan.md', {}, 400, 'INVALID_ARGUMENT'],
  ['of an unknown endpoint', '/api/v1/nothing', {}, 404, 'NOT_FOUND'],
  ['with another method', '/api/v1/search/find', {}, 405, 'METHOD_NOT_ALLOWED'],
])('A call %s is refused with an error envelope', async (_, path, headers, status, code) => {
  // Uses `send` instead of `result`, because the HTTP status and the whole error body are under
  // test here.
  const response = await client.send('GET', path, undefined, headers as Record<string, string>);
  expect(response.status).toBe(status);
  // `toMatchObject` ignores further members at every depth, so the envelope may carry more than
  // this. The message may be any string, which leaves its wording free to change, while the code
  // is fixed.
  expect(await response.json()).toMatchObject({
    status: 'error',
    error: { code, message: expect.any(String) },
  });
});
