/*
 * Checks the way of a configuration from the stored record to the form's value and back to an
 * update. A helper does the round trip: it reads a record, lays changes over the value and builds
 * the update for one field. The last test stands apart and compares whole records for equality.
 */
import { sameConfiguration } from '@workspace-ui/compile/same-configuration';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { expect, test } from 'vitest';
import { TEAM_COMPILE_SKILL_URI } from '../../model/compile-task-type';
import { fillPlaceholders } from '../../model/translate';
import { compileConfig } from '../../testing/compile-fixtures';
import { pathSelection } from '../selection/compile-picker-node';
import {
  buildCompileConfigUpdate,
  type CompileConfigurationValue,
  type EditableField,
  toCompileConfigurationValue,
} from './compile-configuration-value';

/**
 * The changes may touch more than the named field, which lets a test show that the others are
 * ignored. With fillPlaceholders as the translation, errors carry their fallback texts.
 */
function edit(
  config: CompileConfigRecord,
  field: EditableField,
  changes: Partial<CompileConfigurationValue>,
) {
  const value = { ...toCompileConfigurationValue(config)!, ...changes };
  return buildCompileConfigUpdate(value, field, fillPlaceholders);
}

// With updates on, a missing schedule, an unknown frequency, a fraction or a number just outside
// its range (hour 24, minute 60, weekday 0) leaves no value at all.
test.each([
  null,
  { frequency: 'monthly', hour: 1 },
  { frequency: 'daily', hour: 24 },
  { frequency: 'daily', hour: 1.5 },
  { frequency: 'daily', minute: 60 },
  { frequency: 'weekly', weekday: 0 },
])('the running schedule %j cannot be edited', (schedule) => {
  expect(toCompileConfigurationValue(compileConfig({ autoUpdate: true, schedule }))).toBeUndefined();
});

test('a save changes one field, and keeps the arguments and a paused schedule of an unknown kind', () => {
  // A monthly schedule is refused in the test above, but here updates are off, so the record can
  // still be edited.
  const kept = { schedule: { frequency: 'monthly', day: 3 }, additionalArgs: { depth: 2 }, modelName: 'm' };
  const config = compileConfig(kept);
  // The empty sources would be refused if they were used. As only the instruction is saved, the
  // stored sources are checked and sent.
  expect(edit(config, 'instruction', { instruction: 'Short', sources: [] })).toMatchObject({
    ...kept,
    instruction: 'Short',
    sources: config.sources,
    autoUpdate: false,
  });
});

// Mode "none" turns updates off and sends null, whatever time is left in the draft. A daily draft
// loses its weekday, and "00:05" becomes hour 0 and minute 5.
test.each([
  [{ mode: 'none', time: '08:30' }, false, null],
  [{ mode: 'daily', time: '08:30', weekday: 5 }, true, { frequency: 'daily', hour: 8, minute: 30 }],
  [
    { mode: 'weekly', time: '00:05', weekday: 7 },
    true,
    { frequency: 'weekly', hour: 0, minute: 5, weekday: 7 },
  ],
] as const)('the edited schedule %j replaces the stored one', (schedule, autoUpdate, sent) => {
  const config = compileConfig({ autoUpdate: true, schedule: { frequency: 'daily', hour: 1 } });
  const input = edit(config, 'schedule', { schedule });
  expect([input.autoUpdate, input.schedule]).toEqual([autoUpdate, sent]);
});

test('only the team task gets a skill when none is stored', () => {
  const changes = { sources: [pathSelection('halvet://resources/a')] };
  // The two records differ only in their name, so the name alone decides between a filled-in skill
  // and an error.
  const named = (compileName: string) =>
    edit(compileConfig({ compileName, skillUri: '' }), 'sources', changes);
  expect(named('team_compile').skillUri).toBe(TEAM_COMPILE_SKILL_URI);
  expect(() => named('other')).toThrow('请选择一个 Skill');
});

// Order, repeats and a trailing slash don't matter for sources. In a weekly schedule a missing
// minute equals 0 and a missing weekday equals 1, so weekday 2 is a difference.
test.each([
  [{ sources: ['halvet://b/', 'halvet://a', 'halvet://b'] }, true],
  [{ sources: ['halvet://a'] }, false],
  [{ skillUri: 'halvet://agent/skills/llm-wiki/SKILL.md', instruction: '' }, true],
  [{ schedule: { frequency: 'weekly', hour: 9, minute: 0, weekday: 1 } }, true],
  [{ schedule: { frequency: 'weekly', hour: 9, weekday: 2 } }, false],
  [{ autoUpdate: false }, false],
])('an input with %j is the same configuration: %s', (changes, isSame) => {
  const schedule = { frequency: 'weekly', hour: 9 };
  const config = compileConfig({ sources: ['halvet://a', 'halvet://b'], autoUpdate: true, schedule });
  expect(sameConfiguration(config, { ...config, ...changes })).toBe(isSame);
});
