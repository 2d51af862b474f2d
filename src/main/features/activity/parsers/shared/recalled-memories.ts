import type { RecalledMemoryItem } from '@shared/memories';
import { isSourceHalvetUri, memoryTypeFromUri, splitUriDisplay, withoutRepeatedUris } from './memory-uris';

/** Relevance scores by memory URI. */
export type RecallScores = ReadonlyMap<string, number>;

const MEMORY_OPENING = /<memory\s([^>]*)>/g;
const MEMORY_CLOSING = '</memory>';
// The lookbehind keeps a long name without a value from being tried again from each of its letters.
const ATTRIBUTE = /(?<![\w:-])([\w:-]+)\s*=\s*"([^"]*)"/g;

const BULLET = /^(?:[-+*•]|\d+[.)])\s+/;
const NAMED_SOURCE = /(?:^|[\s。；;,.])(?:来源|Source)\s*[:：]\s*(halvet:\/\/.+)$/is;
const INLINE_ADDRESS = /halvet:\/\/[~A-Za-z][\w.-]*(?:\/[^\s"'`<>)\],，。；：！？、（）《》“”]*)?/g;

/** Extracts the memories from injected text. Tries elements first, then digest bullets, then bare URIs. */
export function parseQuorindaleContextMemories(
  text: string,
  scores: RecallScores = new Map(),
): RecalledMemoryItem[] {
  for (const read of [memoryElements, digestBullets, bareAddresses]) {
    const items = withoutRepeatedUris(read(text, scores));
    if (items.length > 0) return items;
  }
  return [];
}

function* memoryElements(text: string, scores: RecallScores): Generator<RecalledMemoryItem> {
  const lastClosing = text.lastIndexOf(MEMORY_CLOSING);
  let end = 0;
  // Stop at the last ">": unclosed tags after it would make the regular expression quadratic.
  for (const match of text.slice(0, text.lastIndexOf('>') + 1).matchAll(MEMORY_OPENING)) {
    if (match.index < end) continue;
    end = match.index + match[0].length;
    let content = '';
    if (!match[1]!.endsWith('/')) {
      if (lastClosing < end) continue;
      const closing = text.indexOf(MEMORY_CLOSING, end);
      content = text.slice(end, closing).trim();
      end = closing + MEMORY_CLOSING.length;
    }
    const attributes = readAttributes(match[1]!);
    const uri = attributes.get('uri')?.trim();
    if (!uri) continue;
    const score = attributes.get('score');
    yield {
      uri,
      ...splitUriDisplay(uri),
      content,
      memoryType: memoryTypeFromUri(uri, attributes.get('type')),
      score: score === undefined ? (scores.get(uri) ?? null) : readScore(score),
      detailTier: normalizeTier(attributes.get('detail')),
    };
  }
}

function readAttributes(text: string): Map<string, string> {
  const attributes = new Map<string, string>();
  for (const [, name, value] of text.matchAll(ATTRIBUTE)) {
    const key = name!.toLowerCase();
    if (!attributes.has(key)) attributes.set(key, value!);
  }
  return attributes;
}

function readScore(text: string): number | null {
  const score = text.trim() ? Number(text) : Number.NaN;
  return Number.isFinite(score) ? score : null;
}

function normalizeTier(raw: string | undefined): RecalledMemoryItem['detailTier'] {
  return raw === 'overview' || raw === 'uri' ? raw : 'abstract';
}

function* digestBullets(text: string, scores: RecallScores): Generator<RecalledMemoryItem> {
  for (const rawLine of text.split('\n')) {
    const line = rawLine.trim();
    const marker = BULLET.exec(line);
    if (!marker) continue;
    const { uri, summary } = readBullet(line.slice(marker[0].length));
    if (isSourceHalvetUri(uri)) yield recalledAddress(uri, scores.get(uri), summary);
  }
}

function readBullet(body: string): { uri: string; summary: string } {
  const source = NAMED_SOURCE.exec(body);
  if (source) {
    return { uri: trimEndOf(source[1]!, '。；;,.'), summary: body.slice(0, source.index).trim() };
  }
  const uri = body.match(INLINE_ADDRESS)?.[0] ?? '';
  return { uri, summary: trimEndOf(body.replace(uri, ''), ':：()（）-') };
}

function* bareAddresses(text: string, scores: RecallScores): Generator<RecalledMemoryItem> {
  for (const [uri] of text.matchAll(INLINE_ADDRESS)) {
    if (isSourceHalvetUri(uri)) yield recalledAddress(uri, scores.get(uri));
  }
}

/** Builds an item for a memory of which little more than the URI is known. */
export function recalledAddress(uri: string, score: number | undefined, summary = ''): RecalledMemoryItem {
  return {
    uri,
    ...splitUriDisplay(uri),
    content: summary,
    memoryType: memoryTypeFromUri(uri),
    score: score ?? null,
    detailTier: summary ? 'abstract' : 'uri',
  };
}

/** Trims these characters from the end of the text. */
function trimEndOf(text: string, characters: string): string {
  const trimmed = text.trim();
  let end = trimmed.length;
  while (end > 0 && characters.includes(trimmed[end - 1]!)) end--;
  return trimmed.slice(0, end).trim();
}
