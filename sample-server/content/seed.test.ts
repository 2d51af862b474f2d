/*
 * Builds the sample content once, at a fixed moment, and checks that its pieces agree: links,
 * conflict records, versions, dates and the insides of generated documents. The tests share this
 * one result and only read it.
 */
import { dirname, posix } from 'node:path';
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { sampleContent } from './seed';

const now = new Date('2026-03-10T09:00:00Z');
const content = await sampleContent(now);
/**
 * Finds a file by the end of its address and throws when there is none.
 */
const text = (name: string) => content.find(({ uri }) => uri.endsWith(name))!.content.toString();
const trimmed = (uri: string) => uri.replace(/\/$/, '');

test('links lead somewhere', () => {
  const addresses = new Set(content.map(({ uri }) => trimmed(uri)));
  const dead = content
    .filter(({ uri }) => uri.endsWith('.md'))
    .flatMap(({ uri, content }) =>
      [...content.toString().matchAll(/\]\(([^)\s]+)\)/g)].map(([, link]) => ({ uri, link: link! })),
    )
    .filter(({ uri, link }) => {
      // The scheme is cut off before joining, because `posix.join` would reduce its two slashes to
      // one.
      const scheme = 'halvet://';
      const target = link.startsWith(scheme)
        ? link
        : scheme + posix.join(dirname(uri.slice(scheme.length)), link);
      return !addresses.has(trimmed(target));
    });
  expect(dead).toEqual([]);
});

test.each(['支付回调.md', '退款与改签.md'])('the conflicts of %s can be shown', (name) => {
  const [document, trailer] = text(name).split('\n<!-- QUORINDALE_WIKI_BODY_SEPARATOR v1 -->\n') as [
    string,
    string,
  ];
  const payload = /^<!-- CONFLICTS_CONTENT (.*) -->\n$/.exec(trailer)![1];
  // The comment holds objects separated by commas, without the brackets of an array.
  const records: { match_text: string; begin_time: number; fix_time: number | null }[] = JSON.parse(
    `[${payload}]`,
  );
  expect(records).toHaveLength(2);
  for (const { match_text, begin_time, fix_time } of records) {
    // Two pieces mean that the passage occurs exactly once.
    expect(document.split(match_text)).toHaveLength(2);
    // A fix time of null falls back to the start, which passes.
    expect(fix_time ?? begin_time).toBeGreaterThanOrEqual(begin_time);
  }
});

test('every version says something else', () => {
  for (const { uri, content: newest, history = [] } of content) {
    const versions = [...history.map((version) => version.content), newest].map(String);
    expect(new Set(versions).size, uri).toBe(versions.length);
  }
});

test('nothing is from the future', () => {
  // ISO times in UTC sort as text in the order of time.
  expect(content.filter(({ modifiedAt }) => modifiedAt! > now.toISOString())).toEqual([]);
});

test.each(['退款与改签说明.docx', '结算样表.xlsx', 'Skerryway 介绍.pptx'])(
  '%s has every part that it names',
  (name) => {
    const parts = unzipSync(content.find(({ uri }) => uri.endsWith(name))!.content as Uint8Array);
    // Targets are relative to the directory above `_rels`: `styles.xml` in
    // `word/_rels/document.xml.rels` means `word/styles.xml`.
    const missing = Object.entries(parts)
      .filter(([path]) => path.endsWith('.rels'))
      .flatMap(([path, xml]) =>
        [
          ...Buffer.from(xml)
            .toString()
            .matchAll(/Target="([^"]+)"/g),
        ].map(([, target]) => posix.join(dirname(dirname(path)), target!)),
      )
      .filter((path) => !(path in parts));
    expect(missing).toEqual([]);
  },
);

test('a PDF finds its objects', () => {
  // Latin 1 makes one character of each byte, so byte offsets work as string positions.
  const pdf = Buffer.from(content.find(({ uri }) => uri.endsWith('Crew guide.pdf'))!.content).toString(
    'latin1',
  );
  const offsets = [...pdf.matchAll(/^(\d{10}) 00000 n $/gm)].map(([, offset]) => Number(offset));
  expect(offsets.length).toBeGreaterThan(0);
  // Objects count from 1, as the table's free entry 0 ends in `f` and isn't matched.
  for (const [index, offset] of offsets.entries()) {
    expect(pdf.slice(offset)).toMatch(new RegExp(`^${index + 1} 0 obj`));
  }
});
