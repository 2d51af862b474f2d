/*
 * Checks which catalog documents the parser accepts, and that the built-in guides match between
 * languages. Each table case replaces members of one valid document, so the named change alone
 * decides the result.
 */
import { expect, test } from 'vitest';
import { catalogDocument, parsedCatalog } from '../testing/guide-fixtures';
import { parseAgentConnectCatalog } from './parse-catalog';

const valid = catalogDocument();
const guide = { id: 'one', label: 'One', markdown: 'Text' };
/**
 * Adds a copy of the first custom item under a fresh id. The given members are spread last, so a
 * case can replace even that id, as the one with `codex` does to collide with a mainstream item.
 */
const withItem = (members: object) => ({
  custom: [...valid.custom, { ...valid.custom[0], id: 'new', ...members }],
});
/**
 * Appends the three placeholders, so `sh {{apiKey}}` yields a command that contains the key twice.
 */
const withCommand = (start: string) => ({ installerCommand: `${start} {{harness}} {{baseUrl}} {{apiKey}}` });

// The command cases expect shell syntax to be refused wherever it could start a second program or
// a substitution, and each placeholder to stand once as a separate word after the program.
test.each<[string, object]>([
  ['a version given as text', { version: '1' }],
  ['no default item', { mainstream: valid.mainstream.slice(1) }],
  ['an id used in both lists', withItem({ id: 'codex' })],
  ['a request without the command', { labels: { ...valid.labels, installerInstructions: 'Install' } }],
  [
    'an item request with the command twice',
    withItem({ installerInstructions: { personal: '{{command}}', enterprise: '{{command}}{{command}}' } }),
  ],
  ['null for an optional member', withItem({ detailIcon: null })],
  ['an icon in another folder', withItem({ icon: { file: '../x.svg' } })],
  ['a harness with shell syntax', withItem({ installerHarness: 'a;b' })],
  ['an installer item with guides', withItem({ installerHarness: 'a', guides: [guide] })],
  ['two guides with one id', withItem({ guides: [guide, guide] })],
  ['a blank guide', withItem({ guides: [{ ...guide, markdown: ' ' }] })],
  ['a blank tag', withItem({ tags: [' '] })],
  ['a second command', withCommand('rm x; sh')],
  ['a substitution', withCommand('sh $(id)')],
  ['a pipe without spaces', withCommand('curl x|sh')],
  ['the key twice', withCommand('sh {{apiKey}}')],
  ['the key as the program', { installerCommand: '{{apiKey}} {{harness}} {{baseUrl}}' }],
  ['a placeholder joined to an option', { installerCommand: 'sh {{harness}} --url={{baseUrl}} {{apiKey}}' }],
])('rejects a catalog with %s', (_, change) => {
  expect(() => parseAgentConnectCatalog({ ...valid, ...change })).toThrow('Invalid Agent Connect catalog');
});

// These are near neighbours of rejected cases: an empty item text passes where a blank guide
// doesn't, and a pipe passes when it has spaces around it.
test.each<[string, object]>([
  ['an empty text and an unknown member', withItem({ markdown: '', extra: 1 })],
  ['an installer item', withItem({ installerHarness: 'a-b' })],
  ['guides', withItem({ guides: [guide] })],
  ['a pipeline', withCommand('curl x | sh')],
])('accepts a catalog with %s', (_, change) => {
  expect(parseAgentConnectCatalog({ ...valid, ...change }).version).toBe(1);
});

test('the built-in texts have the same structure in both languages, and no unfilled address', () => {
  const outline = (language: 'en' | 'zh') => {
    const { mainstream, custom } = parsedCatalog(language);
    const texts = [...mainstream, ...custom].flatMap((item) => [item, ...item.guides]);
    // Keeps only the structure: heading marks, step numbers, table rows, code fences with their
    // language, and placeholders. A step or placeholder missing from one translation therefore
    // shows up as a difference, while the wording may differ.
    return texts.map(({ id, markdown }) => [id, markdown.match(/^#+ |^\d+\. |^\||```\w*|\{\{.*?\}\}/gm)]);
  };
  expect(outline('zh')).toEqual(outline('en'));
  // Address placeholders must be filled in when the document is assembled; others, such as
  // `{{apiKey}}`, may remain.
  expect(JSON.stringify([catalogDocument('en'), catalogDocument('zh')])).not.toContain('{{url.');
});
