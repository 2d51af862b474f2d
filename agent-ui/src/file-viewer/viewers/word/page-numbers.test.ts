import { expect, test } from 'vitest';
import { leaveOutPageNumbers } from './page-numbers';

const text = (content: string) => `<w:t xml:space="preserve">${content}</w:t>`;
const code = (content: string) => `<w:instrText>${content}</w:instrText>`;
const mark = (type: string) => `<w:fldChar w:fldCharType="${type}"/>`;
const run = (content: string) => `<w:r>${content}</w:r>`;
const field = (codes: string, result: string) =>
  run(mark('begin')) + codes + run(mark('separate')) + result + run(mark('end'));
const page = field(run(code(' PAGE ')), run(text('7')));

test.each([
  ['a page number', run(text('Page ')) + page, 'Page …'],
  ['a code in two pieces', field(run(code(' NUM')) + run(code('PAGES ')), run(text('12'))), '…'],
  ['marks with end tags', page.replace(/(<w:fldChar [^<>]*)\/>/g, '$1></w:fldChar>'), '…'],
  ['a simple field', `<w:fldSimple w:instr=" PAGE  ">${run(text('7'))}</w:fldSimple>`, '…'],
  ['a reference, which is the same on every page', field(run(code(' PAGEREF a ')), run(text('7'))), '7'],
  ['a number counted from the page', field(run(code('= ')) + page + run(code(' - 1')), run(text('6'))), '…'],
  [
    'a run with whole fields, which have no stored results',
    run(text('Page ') + mark('begin') + code('PAGE') + mark('separate') + mark('end') + text(' of A4')),
    'Page … of A4',
  ],
])('%s', (_, content, shown) => {
  const footer = leaveOutPageNumbers(`<w:ftr><w:p>${content}</w:p></w:ftr>`);
  expect(footer).not.toMatch(/fldChar|instrText/);
  expect(footer.replace(/<[^<>]*>/g, '')).toBe(shown);
});
