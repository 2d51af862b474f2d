/*
 * Checks how wiki pages are split, parsed, located, repaired and saved, along with the front
 * matter and code detection from the shared markdown helpers. Most pages are assembled from one
 * stored record and a block helper, so each case shows only what differs. Results are compared as
 * text or by status, and the repair tests pass a fixed time instead of using the clock.
 */
import { frontMatterToFence } from '@ui-base/markdown/front-matter';
import { isInsideCode } from '@ui-base/markdown/is-inside-code';
import { createMatchLocator } from '@workspace-ui/components/wiki-dashboard/match-locator/create-match-locator';
import { expect, test } from 'vitest';
import { BODY_SEPARATOR } from './conflict-trailer';
import { prepareWikiSave } from './load-wiki-metadata';
import { markConflictFixed } from './mark-conflict-fixed';
import { parseWikiConflicts } from './parse-wiki-conflicts';
import { splitConflictTrailer } from './split-conflict-trailer';

/**
 * A valid unfixed record. The quotes and braces inside reason would mislead a scanner that ignores
 * JSON strings. The begin time of 100 is the limit that the fix times 99, 150 and 200 are measured
 * against.
 */
const STORED = {
  match_text: 'at 02:00',
  problem_description: 'Two times',
  reason: 'The handbook says "02:30", {really}',
  severity: 'high',
  state: 'unfixed',
  begin_time: 100,
  fix_time: null,
  fix_plan: '',
  resolution_basis: '',
};
const record = (changes: object = {}) => JSON.stringify({ ...STORED, ...changes });
const block = (payload: string) => `<!-- CONFLICTS_CONTENT ${payload} -->`;
/**
 * Must mirror the id built by parseRecord, so it fits only records that keep this begin time and
 * match text.
 */
const idOf = (position: number) => JSON.stringify([position, 100, 'at 02:00']);
const BODY = 'Starts at 02:00.\n';

// Payloads such as 'a' are not JSON on purpose: splitting only finds blocks and never parses them.
test.each([
  [
    'after a separator',
    `Text${BODY_SEPARATOR}\n${block('a')}${BODY_SEPARATOR}\n${block('b')}\n`,
    'Text',
    ['a', 'b'],
  ],
  ['a bare separator', `Text${BODY_SEPARATOR}\n`, 'Text', []],
  ['directly after the text', `Text\n\n${block('a')}\n${block('b')}`, 'Text\n\n', ['a', 'b']],
  [
    'after front matter and a byte order mark',
    `\uFEFF---\na: 1\n---\nText ${block('a')}`,
    '\uFEFF---\na: 1\n---\nText ',
    ['a'],
  ],
  ['after only a byte order mark', `\uFEFFText ${block('a')}`, '\uFEFFText ', ['a']],
  ['over several lines at the end of a heading', `# Title ${block('\n{}\n')}`, '# Title ', ['{}']],
])('a trailer is found %s', (_, text, document, payloads) => {
  expect(splitConflictTrailer(text)).toMatchObject({ document, payloads, complete: true });
});

// In the last case the extra character is a letter, so the block name doesn't end where the opener
// pattern requires it to.
test.each([
  ['in a code fence', `\`\`\`\n${block('a')}`],
  ['in indented code', `Text\n\n    ${block('a')}`],
  ['in a quote', `> ${block('a')}`],
  ['in a pre element', `<pre>\n${block('a')}`],
  ['behind a backslash', `Text \\${block('a')}`],
  ['before a paragraph', `Text${BODY_SEPARATOR}\n${block('a')}\n\nMore`],
  ['under a longer name', '<!-- CONFLICTS_CONTENT文 a -->'],
])('a block %s is no trailer', (_, text) => {
  // The document must equal the whole input, so even a separator stays when a paragraph follows
  // the block.
  expect(splitConflictTrailer(text)).toMatchObject({ document: text, payloads: [] });
});

test.each([
  ['an unknown severity', block(record({ severity: 'critical' }))],
  ['a fix before the conflict', block(record({ state: 'fixed', fix_time: 99 }))],
  ['a fix time without a fix', block(record({ fix_time: 200 }))],
  ['broken JSON', block('{')],
  ['an unclosed block', `<!-- CONFLICTS_CONTENT ${record()}`],
])('%s makes all records invalid', (_, trailer) => {
  // A sound block stands before each damaged one, which proves that the good record is not
  // returned alone.
  expect(parseWikiConflicts(`${BODY}\n${block(record())}\n${trailer}`)).toEqual({ status: 'invalid' });
});

// The last column holds either the passage as it stands in the document or the status when there
// is no unique match.
test.each([
  ['a literal passage', '---\nt: one two\n---\n<!-- one two -->\n\nSay one two.', 'one two', 'one two'],
  ['a passage wrapped in a quote', '> Say one\n> *two* now', 'one *two*', 'one\n> *two*'],
  ['Chinese wrapped without a space', '每天两点\n开始运行', '两点开始', '两点\n开始'],
  ['a passage that occurs again in code', 'one two\n\n    one two', 'one two', 'ambiguous'],
  ['a link to another address', 'See [the\nguide](a.md)', '[the guide](b.md)', 'missing'],
  ['a passage that cuts emphasis', 'a *one\ntwo three*', 'one two', 'missing'],
])('locating %s', (_, document, matchText, expected) => {
  const location = createMatchLocator(document)(matchText);
  // In the first case 'one two' occurs three times, so getting a unique match shows that front
  // matter and comments don't count.
  expect(location.status === 'unique' ? document.slice(location.start, location.end) : location.status).toBe(
    expected,
  );
});

test('a repair changes four values and no other byte of the records', () => {
  const first = record({ extra: { state: 'unfixed', list: [1, '}'] } });
  // Uses a different key order, uneven spaces, an escaped character and 1.0e2, all of which would
  // change if the record were parsed and written again. The nested state must not be mistaken for
  // the record's own. 1.0e2 parses to 100, so idOf(1) still matches.
  const second = (state: string, time: string, plan: string, basis: string) =>
    `{ "fix_plan" : ${plan},\n  "nested": {"state": 1}, "state":${state} , "fix_time": ${time}, "resolution_basis": ${basis},
      "match_text": "at 02:00", "problem_description": "\\u00e9", "reason": "", "severity": "low", "begin_time": 1.0e2 }`;
  const source = `${BODY}${BODY_SEPARATOR}\n${block(`${first} ,  ${second('"unfixed"', 'null', '"a, \\"b\\""', '""')}`)}\n`;
  const plan = '"用户手动解决内容冲突，修正后的内容如正文所示，后续更新的时候不能修改这部分内容"';

  // The separator of the source is gone because the new document ends in plain text and its block
  // is recognised without one.
  expect(markConflictFixed(source, 'Starts at 02:30.\n', idOf(1), 200)).toBe(
    `Starts at 02:30.\n${block(`${first} ,  ${second('"fixed"', '200', plan, '"人工修复"')}`)}\n`,
  );
});

test('a draft that ends inside a code fence gets the separator', () => {
  // Without a separator the open fence would turn the block into code, and the records could not
  // be read back.
  const repaired = markConflictFixed(BODY + block(record()), '```\ncode\n', idOf(0), 200);
  expect(parseWikiConflicts(repaired)).toMatchObject({
    document: '```\ncode\n',
    records: [{ resolutionSource: 'manual' }],
  });
});

// The first draft differs from the body only in whitespace, which doesn't count as a change. In
// the last case JSON.parse keeps the later 'unfixed', so the record looks repairable until the
// scan for value ranges meets the repeated key.
test.each([
  ['body-unchanged', record(), ' Starts  at\n02:00.', 200],
  ['record-mismatch', record({ state: 'fixed', fix_time: 150 }), 'New', 200],
  ['time-invalid', record(), 'New', 99],
  ['metadata-invalid', record(), `New\n\n${block('{}')}`, 200],
  ['metadata-invalid', record().replace('{', '{"state":"fixed",'), 'New', 200],
])('a repair is refused with %s', (code, payload, draft, now) => {
  expect(() => markConflictFixed(BODY + block(payload), draft, idOf(0), now)).toThrow(code);
});

// No record is passed, so these are plain saves and not repairs.
test.each([
  ['leaves complete blocks to the server', BODY + block(record()), `New${BODY_SEPARATOR}`],
  [
    'keeps an unclosed block on a line of its own',
    `${BODY}<!-- CONFLICTS_CONTENT {"a`,
    'New\n<!-- CONFLICTS_CONTENT {"a',
  ],
  ['adds nothing to a page without blocks', BODY, 'New'],
])('a save %s', async (_, source, expected) => {
  expect(await prepareWikiSave(source, 'New')).toBe(expected);
});

// The fence has four tildes because the value itself contains three, which could otherwise close
// it. A lone heading is no mapping, so that text comes back unchanged.
test.each([
  ['---\na: "~~~"\n---\nText', '~~~~yaml wrap\na: "~~~"\n~~~~\n\nText'],
  ['---\nJust a heading\n---\nText', '---\nJust a heading\n---\nText'],
])('only a YAML mapping is shown as front matter: %j', (text, expected) => {
  expect(frontMatterToFence(text)).toBe(expected);
});

// Three backticks can't close a fence of four, while four tildes do close one of three. A backtick
// after the opening ones means that no fence starts.
test.each([
  ['````\n```\n', true],
  ['~~~\n~~~~ \n', false],
  ['```a`b\n', false],
  ['Text\n\t', true],
])('the end of %j is inside code: %s', (text, expected) => {
  // The offset is the end of the text, the place where appended text would begin.
  expect(isInsideCode(text, text.length)).toBe(expected);
});
