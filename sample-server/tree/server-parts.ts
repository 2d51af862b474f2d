import { type Fields, fieldsOf } from '@shared/untyped-input';

/** The parts of a text that the server owns: clients neither show nor send them. */
const MEMORY_FIELDS = /\s*(?:<!--\s*MEMORY_FIELDS\b(?:(?!-->)[\s\S])*-->\s*)+$/;
const CONFLICT_BLOCKS = /(?:\s*<!--\s*CONFLICTS_CONTENT\b(?:(?!-->)[\s\S])*-->)+\s*$/;
const CONFLICT_BLOCK = /<!--\s*CONFLICTS_CONTENT\b([\s\S]*?)-->/g;
const WIKI_BODY_SEPARATOR = '<!-- QUORINDALE_WIKI_BODY_SEPARATOR v1 -->';

interface ConflictRecord {
  match_text?: string;
  state?: string;
  begin_time?: number;
  fix_time?: number | null;
  resolution_basis?: string;
}

/** Returns the text to store when a client replaces `stored` with `sent`, preserving the server's parts. */
export function keepServerParts(address: string, stored: string, sent: string): string {
  if (sent.trimEnd().endsWith(WIKI_BODY_SEPARATOR)) {
    return sent + (CONFLICT_BLOCKS.exec(stored)?.[0] ?? '');
  }
  if (!address.includes('/memories/')) return sent;
  const fields = MEMORY_FIELDS.exec(stored)?.[0];
  return fields && !MEMORY_FIELDS.test(sent) ? sent + fields : sent;
}

/** A conflict whose passage is gone from the document counts as settled by the edit. */
export function settleConflicts(text: string, nowSeconds: number): string {
  const body = text.replace(CONFLICT_BLOCKS, '');
  return text.replace(CONFLICT_BLOCK, (block, payload: string) => {
    const records = readRecords(payload);
    const gone = records.filter(
      ({ state, match_text = '' }) => state === 'unfixed' && !body.includes(match_text),
    );
    if (gone.length === 0) return block;
    for (const record of gone) {
      record.state = 'fixed';
      record.fix_time = Math.max(nowSeconds, record.begin_time ?? 0);
      record.resolution_basis = 'The passage was edited';
    }
    return `<!-- CONFLICTS_CONTENT ${records.map((record) => JSON.stringify(record)).join(', ')} -->`;
  });
}

/** Parses the server's metadata from the comment at the end of a memory file. */
export function memoryFields(text: string): Fields {
  const comment = MEMORY_FIELDS.exec(text)?.[0] ?? '';
  try {
    return fieldsOf(JSON.parse(/\{[\s\S]*\}/.exec(comment)?.[0] ?? ''));
  } catch {
    return {};
  }
}

export function hasOpenConflict(content: Uint8Array): boolean {
  const bytes = Buffer.from(content.buffer, content.byteOffset, content.byteLength);
  if (!bytes.includes('CONFLICTS_CONTENT')) return false;
  return [...bytes.toString('utf8').matchAll(CONFLICT_BLOCK)].some(([, payload = '']) =>
    readRecords(payload).some(({ state }) => state === 'unfixed'),
  );
}

function readRecords(payload: string): ConflictRecord[] {
  try {
    return JSON.parse(`[${payload}]`);
  } catch {
    return [];
  }
}
