/*
 * Reads text and memory entries out of tool output that may be structured, plain or cut short.
 * `extractMcpTextOutput` first reduces the raw value to text, with a decoder for JSON that no
 * longer parses. `parseFoundItemsFromMcpText` then scans such text line by line for memories, and
 * `uriTitleAndDir` gives them a title and folder.
 */
import type { RecalledMemoryItem } from '@shared/memories';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';

const FOUND_ITEM_CHARS = 360;

const FOUND_ITEM = /-\s+\[([^,\]]*)(?:,\s*(?:ranking\s+)?score=([\d.]+))?[^\]]*\]\s+(halvet:\/\/\S+)/i;
/**
 * Lists only the escapes that stand for another character. A quote, slash or backslash decodes to
 * itself.
 */
const ESCAPES: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t' };

/** Extracts readable text from a tool's output, which the harness may have truncated anywhere. */
export function extractMcpTextOutput(raw: unknown): string {
  // Values that are neither text, object nor array give an empty text, which callers take as no
  // output.
  if (typeof raw !== 'string') return isRecord(raw) || Array.isArray(raw) ? JSON.stringify(raw, null, 2) : '';
  const text = raw.trim();
  if (!text.startsWith('[')) return text;
  try {
    const blocks: unknown[] = JSON.parse(text);
    // If no block holds text, the JSON itself is returned, so the output doesn't vanish.
    return blocks.map(blockText).filter(Boolean).join('\n').trim() || text;
  } catch {
    // The list was cut or is not JSON at all. Only the first `text` field is recovered; without
    // one the text is returned unchanged.
    const beginning = /"text"\s*:\s*"/.exec(text);
    if (!beginning) return text;
    return decodeJsonStringFragment(text.slice(beginning.index + beginning[0].length)).trim() || text;
  }
}

/** Decodes a possibly truncated JSON string, up to its closing quote if it has one. */
function decodeJsonStringFragment(fragment: string): string {
  let decoded = '';
  const tokens = fragment.matchAll(/\\u([0-9a-fA-F]{4})|\\([nrt"\\/])|[^"\\]+|["\\]/g);
  for (const [token, unit, escaped] of tokens) {
    // An escaped quote arrives as a two-character token, so only the closing quote ends the loop.
    if (token === '"') break;
    if (unit) decoded += String.fromCharCode(Number.parseInt(unit, 16));
    else decoded += escaped ? (ESCAPES[escaped] ?? escaped) : token;
  }
  return decoded;
}

/** Parses the memories in a search result, each with the lines that follow it. */
export function parseFoundItemsFromMcpText(text: string): RecalledMemoryItem[] {
  const items: RecalledMemoryItem[] = [];
  if (!text.includes('halvet://')) return items;
  for (const line of text.split(/\r?\n/)) {
    const found = FOUND_ITEM.exec(line);
    const latest = items.at(-1);
    if (found) {
      const [, type = '', score, uri = ''] = found;
      items.push({
        uri,
        ...uriTitleAndDir(uri),
        memoryType: type.trim() || 'memory',
        score: score && Number.isFinite(Number(score)) ? Number(score) : null,
        detailTier: 'abstract',
        content: '',
      });
    } else if (latest && line.trim() && latest.content.length < FOUND_ITEM_CHARS) {
      // The limit is tested before a line is added, so the last line goes in whole and the content
      // may exceed 360 characters. The outer trim removes the newline in front of the first line.
      latest.content = `${latest.content}\n${line.trim()}`.trim();
    }
  }
  return items;
}

/** A folder summary takes its folder's name; a short name is prefixed with the parent's. */
export function uriTitleAndDir(uri: string): { title: string; directory: string } {
  // Without the trim, a folder URI that ends in a slash would have an empty last segment and no
  // title.
  const segments = trimTrailingSlashes(uri).split('/');
  const leaf = segments.pop() ?? '';
  const stem = leaf.replace(/\.md$/i, '');
  const directory = segments.join('/');
  const [parent = '', grandparent = ''] = segments.toReversed();
  if (!parent || (stem !== '.abstract' && stem !== '.overview')) return { title: stem || leaf, directory };
  const isShort = parent.length <= 4 && grandparent !== '' && !grandparent.endsWith(':');
  return { title: isShort ? `${grandparent}/${parent}` : parent, directory };
}

function blockText(block: unknown): string {
  const fields = fieldsOf(block);
  // Tries the forms in order: direct text, content as text, then text nested in content. Blank
  // texts are passed over.
  const texts = [
    textField(fields, 'text'),
    textField(fields, 'content'),
    textField(fieldsOf(fields.content), 'text'),
  ];
  return texts.find((text) => text?.trim()) ?? '';
}
