import { expect, test } from 'vitest';
import { ensureGrammar } from './ensure-grammar';
import { syntaxGrammarLoaders } from './grammar-loaders';
import { resolveSyntaxLanguage } from './syntax-language';
import { tokenizeToLines } from './tokenize-to-lines';

test('every grammar loads, also when dependents are asked for before their bases', async () => {
  const keys = [...syntaxGrammarLoaders.keys()].reverse();
  const loaded = await Promise.all(keys.map(ensureGrammar));
  expect(keys.filter((_, index) => !loaded[index])).toEqual([]);
  expect(tokenizeToLines('---\npier: 1\n---\n', 'markdown')?.[1]?.[0]?.types).toContain('key');
});

test.each([undefined, 'nothing', 'extend', 'constructor'])('%s is no grammar', async (key) => {
  expect(await ensureGrammar(key)).toBe(false);
});

test('a token that spans lines is split at every line break', async () => {
  await ensureGrammar('javascript');
  expect(tokenizeToLines('/* a\n\nb */', 'javascript')).toEqual([
    [{ text: '/* a', types: ['comment'] }],
    [],
    [{ text: 'b */', types: ['comment'] }],
  ]);
});

test('a front matter colours its lists, and a very long line of markdown stays plain between coloured ones', async () => {
  await ensureGrammar('markdown');
  const picture = `![](data:image/png;base64,${'A'.repeat(300_000)})`;
  const [, list = [], , picked, heading] = tokenizeToLines(
    `---\ntags: [a, b]\n---\n${picture}\n# Fares`,
    'markdown',
  )!;
  const inList = list.filter(({ types }) => types.includes('flow-sequence'));
  expect(inList.map(({ text }) => text).join('')).toBe('[a, b]');
  expect(picked).toEqual([{ text: picture, types: [] }]);
  expect(heading?.[0]?.types).toContain('title');
});

test.each([
  [{ fileType: 'Text/Markdown; charset=utf-8', fileName: 'a.py' }, 'markdown'],
  [{ fileType: 'txt', fileName: 'a.py' }, 'plaintext'],
  [{ fileType: 'unknown', fileName: 'src\\a.PY' }, 'python'],
  [{ fileName: 'Dockerfile.dev' }, 'docker'],
  [{ fileName: 'GNUmakefile' }, 'makefile'],
  [{ fileName: '.bashrc' }, 'bash'],
  [{ fileName: 'config.fish' }, 'bash'],
  [{ fileName: 'notes.xyz' }, 'xyz'],
])('%j is %s', (file, expected) => expect(resolveSyntaxLanguage(file)).toBe(expected));
