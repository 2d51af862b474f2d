import { expect, test } from 'vitest';
import { previewActionPolicy } from '../actions/preview-action-policy';
import { isAiGeneratedPath } from '../reading/is-ai-generated-path';
import { resolvePreviewLink } from './resolve-preview-link';

test.each([
  ['#intro', 'resources/a/c.md', 'intro'],
  ['../b.md?raw#x', 'resources/b.md', 'x'],
  ['/d/e.md', 'resources/d/e.md', undefined],
  ['../../../up.md', 'resources/up.md', undefined],
  ['a%2Fb%20c.md', 'resources/a/a%2Fb c.md', undefined],
  ['HALVET://user//u1/./x/../%E4%B8%AD%23.md', 'user/u1/中%23.md', undefined],
])('the link %s leads to %s', (link, path, anchor) => {
  expect(resolvePreviewLink(link, 'halvet://resources/a/c.md', true)).toEqual({
    uri: `halvet://${path}`,
    anchor,
  });
});

test("a link in a directory's summary is relative to the directory itself", () => {
  expect(resolvePreviewLink('c.md', 'halvet://resources/a', false)?.uri).toBe('halvet://resources/a/c.md');
});

test.each([
  ['resources/w/a.md', ['edit', 'history', 'delete']],
  ['resources/w/.abstract.md', []],
  ['user/u1/memories/experiences/a.md', ['history', 'delete']],
  ['system/a.md', []],
  ['resources/w', ['history', 'importPack', 'configure']],
])('in a wiki, %s allows %j', (path, expected) => {
  const uri = `halvet://${path}`;
  const isFile = uri.endsWith('.md');
  const dashboard = { kind: 'wiki', uri, targetUri: uri, isRoot: !isFile } as const;
  const allowed = (mayChange: boolean) => {
    const policy = previewActionPolicy({
      uri,
      isFile,
      rootUri: 'halvet://',
      canWrite: mayChange,
      canManage: mayChange,
      dashboard,
    });
    return (['edit', 'history', 'delete', 'importPack', 'configure'] as const).filter(
      (action) => policy[action],
    );
  };
  expect(allowed(true)).toEqual(expected);
  expect(allowed(false)).toEqual(expected.filter((action) => action === 'history' || action === 'configure'));
});

test.each([
  ['~/memories/preferences/a.md', false, true],
  ['user/u1/memories/profile.md', false, false],
  ['resources/w/a.md', true, true],
  ['system/compile/example-skills/a.md', true, false],
])('%s (compile output: %s) is marked as generated: %s', (path, isCompileOutput, expected) => {
  expect(isAiGeneratedPath(`halvet://${path}`, isCompileOutput)).toBe(expected);
});
