/*
 * Tests the rules behind the compile views without rendering anything: which files belong to a
 * wiki, how the target list is paged, what a save sends back, and what a schedule draft remembers.
 */
import { withMode } from '@workspace-ui/components/schedule-controls/schedule-draft';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { fileBrowserWorkflowTexts } from '../texts/workflow-texts';
import { readCompileConfig, updateCompileConfig } from './compile-config';
import { isWikiFile, listCompileTargets } from './compile-targets';
import { describeSchedule, scheduleFromDraft } from './schedule-draft';

const WIKI = 'halvet://resources/wiki';

// Each row gives a label, a URI, the tags, the registry's answer and the expected result. An
// untagged target counts when the answer has `targets`, unless its skill is `memory`, but not when
// it has `configs`.
test.each([
  ['a peer’s compile area', 'halvet://user/u/peers/p/compile/a.md', [], { configs: [] }, true],
  [
    'an example skill',
    'halvet://system/compile/example-skills/a.md',
    ['compile_target=true'],
    { configs: [] },
    false,
  ],
  ['a tagged directory', `${WIKI}/a.md`, ['compile_target=true'], { configs: [] }, true],
  ['an untagged target of a named configuration', `${WIKI}/a.md`, [], { configs: [{ to: WIKI }] }, false],
  ['a target of an older server', `${WIKI}/a.md`, [], { targets: [{ to: WIKI }] }, true],
  [
    'a memory target of an older server',
    `${WIKI}/a.md`,
    [],
    { targets: [{ to: WIKI, skill: 'memory' }] },
    false,
  ],
])('a file in %s', async (_, uri, tags, registry, expected) => {
  const { client } = scriptedClient(({ path }) => (path === '/fs/attrs' ? { attrs: { tags } } : registry));
  expect(await isWikiFile(client, uri)).toBe(expected);
});

test('a registry that repeats its cursor fails', async () => {
  // Each page names the same next cursor, so a loop that merely followed it would not end.
  const { client } = scriptedClient(() => ({ configs: [], next_cursor: 'same' }));
  await expect(listCompileTargets(client, WIKI)).rejects.toThrow('Compile target cursor did not advance');
});

// `args` goes back only for the named configuration, and `owner_user_id` for neither.
test.each([
  ['wiki', { compile_name: 'wiki', args: { model: 'm' } }],
  [undefined, {}],
])('a configuration named %s is saved as it was read', async (name, named) => {
  const fields = {
    to: WIKI,
    from: ['halvet://a'],
    skill: 's',
    instruction: null,
    auto_update: false,
    update_schedule: null,
  };
  const { client, requests } = scriptedClient(() => ({
    ...fields,
    args: { model: 'm' },
    owner_user_id: 'u',
  }));
  await updateCompileConfig(client, {}, await readCompileConfig(client, WIKI, {}, name));
  // The first request is the read, so the second holds the saved body. The comparison is exact,
  // and an extra field with a value would fail it.
  expect(requests[1]?.body).toEqual({ ...named, ...fields });
});

test('switching the schedule off and on keeps its time and weekday', () => {
  // The mode passes through `none`, yet weekday 3 and 07:05 must come back.
  const draft = withMode(withMode({ mode: 'weekly', time: '07:05', weekday: 3 }, 'none'), 'weekly');
  expect(describeSchedule(scheduleFromDraft(draft), 'zh-CN', fileBrowserWorkflowTexts())).toBe(
    '每周三 07:05',
  );
  // With nothing to restore, the weekday becomes 1, and only the form of the time is checked.
  expect(withMode({ mode: 'none', time: '' }, 'weekly')).toMatchObject({
    weekday: 1,
    time: expect.stringMatching(/^\d\d:\d\d$/),
  });
});
