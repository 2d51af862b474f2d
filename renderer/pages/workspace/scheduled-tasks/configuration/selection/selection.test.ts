import type { CompileFileInfo, CompilePickerNode } from '@workspace-ui/server/compile-records';
import { expect, test } from 'vitest';
import { CompileRequestError } from '../../model/compile-errors';
import { fillPlaceholders } from '../../model/translate';
import { type CompilePickerMode, pathSelection, pathsOf } from './compile-picker-node';
import { resolveCompileSelection } from './resolve-compile-selection';
import { CompileSkillUploadError, compileSelectionErrorText } from './selection-errors';
import { coveringSource, effectiveSources, isAcceptableSelection, toPickerValue } from './selection-rules';

const directory = (path: string) => pathSelection(`halvet://${path}`);
const file = (path: string): CompilePickerNode => ({ ...directory(path), kind: 'file' });
const MODES = ['sources', 'teamStandards', 'skill', 'target'] as const;

test.each([
  [directory(''), []],
  [directory('resources/a?b'), []],
  [directory('agent/a'), ['sources', 'skill', 'target']],
  [file('resources/a.md'), ['teamStandards']],
  [file('agent/a/SKILL.md/'), ['skill']],
])('$canonicalPath is accepted only where it fits', (item, modes) => {
  expect(MODES.filter((mode) => isAcceptableSelection(mode, item))).toEqual(modes);
});

test('the outermost chosen directory covers what lies in it, and not its namesakes', () => {
  const items = ['r/a/b', 'r/a/', 'r/ab', 'r//a'].map(directory);
  expect(pathsOf(effectiveSources(items))).toEqual(['halvet://r/a/', 'halvet://r/ab']);
  expect(coveringSource('halvet://r/a/b/c', items)).toBe(items[1]);
});

test.each(['agent/x/', 'agent/x/SKILL.md'])('the stored skill %s is chosen by its file', (path) => {
  expect(toPickerValue('skill', [directory(path)])).toEqual([file('agent/x/SKILL.md')]);
});

/** What the server says of a file, or its code for a refusal. */
type Reply = Partial<CompileFileInfo> | string;

function check(mode: CompilePickerMode, items: CompilePickerNode[], reply: Reply) {
  const fileInfo = async (uri: string) => {
    if (typeof reply === 'string') throw new CompileRequestError('Refused', { code: reply });
    return { uri, isDirectory: false, isRead: true, ...reply };
  };
  return resolveCompileSelection(mode, items, fileInfo, new AbortController().signal);
}

test.each<[CompilePickerMode, CompilePickerNode[], Reply, string]>([
  ['sources', [], {}, 'sources_required'],
  ['skill', [file('agent/a.md')], {}, 'skill_invalid'],
  ['skill', [directory('agent/a')], 'NOT_FOUND', 'skill_missing'],
  ['skill', [directory('agent/a')], { isRead: false }, 'skill_unreadable'],
  ['target', [directory('resources/a')], 'NOT_FOUND', 'directory_missing'],
  ['target', [directory('resources/a')], 'PERMISSION_DENIED', 'access_denied'],
  ['target', [directory('resources/a')], 'HTTP_404', 'check_failed'],
  ['target', [directory('resources/a')], {}, 'directory_unavailable'],
  ['target', [directory('resources/a')], { isDirectory: true }, 'target_not_writable'],
  ['teamStandards', [file('resources/a')], 'NOT_FOUND', 'resource_missing'],
  ['teamStandards', [file('resources/a')], { isRead: false }, 'access_denied'],
  ['teamStandards', [file('resources/a')], { uri: 'halvet://system/a' }, 'access_denied'],
])('checking %s (case %#) fails', async (mode, items, reply, code) => {
  await expect(check(mode, items, reply)).rejects.toMatchObject({ code });
});

test('a check returns the kind and the file that the server reports', async () => {
  expect(await check('skill', [directory('agent/a/')], {})).toEqual([file('agent/a/SKILL.md')]);
  expect(await check('teamStandards', [directory('resources/a.md')], {})).toEqual([file('resources/a.md')]);
});

test.each([
  ['Disk full', 'Disk full'],
  ['Compile Skill installation failed', 'Skill 保存失败'],
])('an installation that failed with %j reads %j', (message, text) => {
  const error = new CompileSkillUploadError('install_failed', new Error(message));
  expect(compileSelectionErrorText(error, fillPlaceholders)).toBe(text);
});
