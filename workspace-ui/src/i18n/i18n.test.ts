import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { getTranslationRevision, uiLanguage, uiLocale } from '@ui-base/language/ui-language';
import { beforeEach, expect, test, vi } from 'vitest';
import { englishTexts } from './english';
import { memoCopy, mergeLocaleCopy } from './locale-copy';
import { initUiI18n, type TextValues, translate } from './translate';

beforeEach(() => initUiI18n());

test('a text follows the language', () => {
  expect(translate('feedback_request_failed', '请求失败')).toBe('请求失败');
  initUiI18n('en');
  expect([uiLanguage(), uiLocale()]).toEqual(['en', 'en-US']);
  expect(translate('feedback_request_failed', '请求失败')).toBe('Request failed');
  initUiI18n('zh');
  expect(uiLocale()).toBe('zh-CN');
});

test.each<['zh' | 'en', TextValues, string]>([
  ['zh', { count: 1 }, '还有 1 条通知'],
  ['en', { count: 1 }, '1 more notification'],
  ['en', { count: 0 }, '0 more notifications'],
  ['en', {}, '{count} more notification(s)'],
  ['en', { count: null }, ' more notification(s)'],
])('in %s with %j: %s', (language, values, expected) => {
  initUiI18n(language);
  expect(translate('feedback_more_notices', '还有 {count} 条通知', values)).toBe(expected);
});

test('braces that name no value stay, and values are inserted as they are', () => {
  const text = translate('task_status_task', '{ name }: {"summary": true} {x}', { name: '$& <b>' });
  expect(text).toBe('$& <b>: {"summary": true} {x}');
});

test("a host's wording ends with the language it was given for", () => {
  initUiI18n('zh', { task_status_task: '作业' });
  expect(translate('task_status_task', '任务')).toBe('作业');
  initUiI18n('en');
  expect(translate('task_status_task', '任务')).toBe('Task');
});

test('a text table is built once for each change of the texts', () => {
  const build = vi.fn(() => ({ failed: translate('task_status_failed', '任务执行失败') }));
  const texts = memoCopy(build);
  expect(texts()).toBe(texts());
  const before = getTranslationRevision();
  initUiI18n('en');
  initUiI18n('en');
  expect(getTranslationRevision()).toBe(before + 2);
  expect(texts().failed).toBe('Task failed');
  expect(build).toHaveBeenCalledTimes(2);
});

test('labels of a host replace single texts, also inside groups', () => {
  const base = { a: { b: 1, c: 2 }, d: [1, 2], e: 'kept' };
  expect(mergeLocaleCopy(base, { a: { b: 3 }, d: [4], e: null })).toEqual({
    a: { b: 3, c: 2 },
    d: [4],
    e: 'kept',
  });
  expect(base.a.b).toBe(1);
});

/** Finds the `translate` calls with a literal Chinese text in the sources. */
function textsInUse(): [file: string, key: string, chinese: string][] {
  const root = join(import.meta.dirname, '..');
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' });
  return files
    .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
    .flatMap((file) =>
      [...readFileSync(join(root, file), 'utf8').matchAll(/\btranslate\(\s*'([^']+)',\s*'([^']*)'/g)].map(
        ([, key = '', chinese = '']): [string, string, string] => [file, key, chinese],
      ),
    );
}

test('the two languages of a text take the same values, and one key has one Chinese text', () => {
  const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();
  const seen = new Map<string, string>();
  for (const [file, key, chinese] of textsInUse()) {
    const english = englishTexts[key as keyof typeof englishTexts];
    expect(placeholders(english), `${key} in ${file}`).toEqual(placeholders(chinese));
    expect(seen.get(key) ?? chinese, `${key} in ${file}`).toBe(chinese);
    seen.set(key, chinese);
  }
});
