/*
 * Checks how both text formats are parsed and how a connection is merged into the result, with one
 * connection that has a key and one that has none.
 */
import { expect, test } from 'vitest';
import { parseKxCliConf, serverIn, withConnection } from './kxcli-conf';

const connection = { baseUrl: 'http://new', apiKey: 'new-key', agentId: 'me' };
const offline = { baseUrl: 'https://hosted', apiKey: '' };

test.each([
  [
    'keeps what else is in it, in its order',
    '{"output":"json","url":"http://old","theme":1}',
    '{"output":"json","url":"http://new","theme":1,"api_key":"new-key","agent_id":"me"}',
  ],
  [
    'takes over the older lines',
    `# mine\nurl = "http://old" # home\r\napi_key='a#b'\noutput = json # or table\n`,
    '{"url":"http://new","api_key":"new-key","output":"json","agent_id":"me"}',
  ],
  ['starts an empty one', '\n', '{"url":"http://new","api_key":"new-key","agent_id":"me"}'],
])('a connection %s', (_, text, expected) => {
  // Comparing strings also pins the order of the fields, which `toEqual` would ignore.
  expect(JSON.stringify(withConnection(parseKxCliConf(text)!, connection))).toBe(expected);
});

test.each(['{"url":"http://old","api_key":"old-key"}', 'base_url = http://old\napikey = "old-key" # mine'])(
  'without a connection nothing changes in %s',
  (text) => {
    const conf = parseKxCliConf(text)!;
    // `toBe` matters: the code that writes the file takes the same object as the sign to write
    // nothing.
    expect(withConnection(conf, offline)).toBe(conf);
    expect(serverIn(conf)).toEqual({ url: 'http://old', apiKey: 'old-key' });
  },
);

// The first text is broken JSON, and its `=` doesn't follow a bare name at the start of the line,
// so it isn't read as an older line either.
test.each(['{"url": "http://old?a=b",', '["url"]', 'see the handbook'])('nobody can read %s', (text) => {
  expect(parseKxCliConf(text)).toBeNull();
});
