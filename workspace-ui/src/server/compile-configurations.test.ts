/*
 * Reads a configuration through a scripted client, saves it unchanged and compares both requests,
 * for servers with and without names.
 */
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { readCompileConfig, readUnnamedConfig, updateCompileConfig } from './compile-configurations';

const WIKI = 'halvet://resources/wiki';
const STORED = {
  to: WIKI,
  from: ['halvet://a'],
  skill: 's',
  instruction: null,
  auto_update: true,
  update_schedule: { frequency: 'monthly', day: 3 },
};

test('a configuration goes back as it came', async () => {
  const named = { ...STORED, compile_name: 'wiki', args: { model_name: 'm', depth: 2 } };
  // The owner comes with the reply but is missing from the expected body: a save must not send it.
  const { client, requests } = scriptedClient(() => ({ ...named, owner_user_id: 'u' }));
  await updateCompileConfig(client, await readCompileConfig(client, 'wiki'));
  expect(requests.map(({ query, body }) => body ?? query)).toEqual([{ compile_name: 'wiki' }, named]);
});

test('an older server is asked by target, gets no name, and may confirm with nothing', async () => {
  // Only the save has a body, so it gets the empty confirmation and the read gets the record.
  const { client, requests } = scriptedClient(({ body }) => (body ? {} : STORED));
  await updateCompileConfig(client, await readUnnamedConfig(client, WIKI));
  expect(requests.map(({ query, body }) => body ?? query)).toEqual([{ to: WIKI }, STORED]);
});
