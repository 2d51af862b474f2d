/*
 * Checks the pure functions behind the task lists: the type of a task, the merged status and view
 * of a run, the schedule text and the revision of a configuration. Four of the five tests are
 * tables whose last column is the expected result.
 */
import type { CompileRunMeta } from '@workspace-ui/server/compile-records';
import { expect, test } from 'vitest';
import { createScheduledTaskTranslate } from '../frame/create-scheduled-task-translate';
import { compileConfig, compileRun } from '../testing/compile-fixtures';
import { compileTaskTypeOf, TEAM_COMPILE_SKILL_URI } from './compile-task-type';
import { editableRevisionOf } from './current-configuration';
import { mergeRunStatus } from './run-status';
import { runView } from './run-view';
import { scheduleLabelOf } from './schedule-label';

// A trailing slash after the team skill still matches, but a longer path does not.
test.each([
  [`${TEAM_COMPILE_SKILL_URI}/`, 'team-experience'],
  [`${TEAM_COMPILE_SKILL_URI}/other`, undefined],
  ['halvet://user/u1/skills/llm-wiki/SKILL.md', 'wiki'],
  ['halvet://agent/skills/daily-report', 'report'],
  ['halvet://agent/skills/weekly-report', undefined],
])('the skill %s makes a task of type %s', (skill, type) => expect(compileTaskTypeOf(skill)).toBe(type));

// The finished run wins over a task that is still running, and 'queued' wins because the task
// service can't tell it from running.
test.each([
  ['running', 'cancelling', 'cancelling'],
  ['completed', 'running', 'completed'],
  ['queued', 'running', 'queued'],
  ['queued', 'failed', 'failed'],
])('a run that is %s while its task is %s shows as %s', (run, task, shown) => {
  expect(mergeRunStatus({ status: run }, { status: task })).toBe(shown);
});

test.each([
  ['restore', 'cancelled', { kind: 'rollback', status: 'terminated' }],
  ['bot', 'paused', { kind: 'unknown', kindLabel: 'bot', status: 'unknown', statusLabel: 'paused' }],
])('a run with trigger %s and status %s', (trigger, status, view) => {
  // `toEqual` treats undefined properties as absent, so the rows can omit the labels that
  // `runView` leaves undefined for known words.
  expect(runView(compileRun({ status, meta: { trigger } as CompileRunMeta }))).toEqual(view);
});

test.each([
  ['zh-CN', false, { frequency: 'daily' }, '未开启'],
  ['en-US', true, { frequency: 'daily', hour: 9, minute: 5 }, 'Daily at 09:05 (Beijing time)'],
  ['zh-CN', true, { frequency: 'weekly', hour: 0, weekday: 7 }, '每周日 00:00（北京时间）'],
  ['en-US', true, { frequency: 'monthly' }, '已开启（时间规则未知）'],
] as const)('in %s, automatic update %s with %j', (language, autoUpdate, schedule, label) => {
  // Weekday 7 is Sunday, and the missing minute shows as 00.
  expect(scheduleLabelOf(autoUpdate, schedule, createScheduledTaskTranslate(language))).toBe(label);
});

test('a run leaves the editable revision as it is, and an edit changes it', () => {
  const revision = editableRevisionOf(compileConfig());
  expect(editableRevisionOf(compileConfig({ lastRunAtSeconds: 5, nextTriggeredSlot: 'soon' }))).toBe(
    revision,
  );
  expect(editableRevisionOf(compileConfig({ instruction: 'Be brief' }))).not.toBe(revision);
});
