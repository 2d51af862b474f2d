import { validResourceUri } from './halvet-uri';

export interface AddressRange {
  start: number;
  end: number;
  uri: string;
}

const SCHEME = /(?:halvet|https?):\/\//gi;
const NEVER_INSIDE = /[\s<>"'`，。；！？]/;
/** They end an address, unless they stand in the middle of a file's name. */
const SEPARATORS = ',;、：’…—';
const OPENING = '([{（【《〈「『“';
const CLOSING = ')]}）】》〉」』”';
const FILE_ENDING = /\.[a-z][a-z\d]{0,9}$/i;
/** Chinese text may follow a file without a blank. `.js` isn't here, because of names like "Node.js教程". */
const DOCUMENT_ENDING =
  /\.(?:md|txt|log|jsonl?|ya?ml|csv|tsv|pdf|docx?|xlsx?|pptx?|html?|png|jpe?g|gif|svg|webp|mp[34])$/i;
const CHINESE = /\p{Script=Han}/u;
const LONGEST_ENDING = 11;

/** Finds the `halvet://` and web addresses in running text or code. */
export function findAddresses(text: string): AddressRange[] {
  const addresses: AddressRange[] = [];
  const search = new RegExp(SCHEME);
  for (let scheme = search.exec(text); scheme; scheme = search.exec(text)) {
    const start = scheme.index;
    const from = search.lastIndex;
    const end =
      endInQuotes(text, start) ??
      addressEnd(text, from, /^halvet/i.test(scheme[0]) ? nextScheme(text, from) : text.length);
    if (end === from) continue;
    addresses.push({ start, end, uri: text.slice(start, end) });
    search.lastIndex = end;
  }
  return addresses;
}

/** Whether the text is nothing but an address. One with blanks must end like a file, and name only one. */
export function isOneAddress(text: string): boolean {
  if (!validResourceUri(text)) return false;
  return !/\s/.test(text) || /^(?!.*\.[a-z]\w*\s).*\.[a-z]\w*$/i.test(text);
}

/** Markdown puts a link's target in angle brackets if it has blanks. */
const CLOSING_QUOTES: Record<string, string> = { '"': '"', "'": "'", '<': '>' };

function endInQuotes(text: string, start: number): number | undefined {
  const quote = CLOSING_QUOTES[text[start - 1] ?? ''];
  const end = quote ? text.indexOf(quote, start) : -1;
  return end > 0 && isOneAddress(text.slice(start, end)) ? end : undefined;
}

function nextScheme(text: string, from: number): number {
  const search = new RegExp(SCHEME);
  search.lastIndex = from;
  return search.exec(text)?.index ?? text.length;
}

function addressEnd(text: string, from: number, limit: number): number {
  const endsIn = (ending: RegExp, at: number) =>
    ending.test(text.slice(Math.max(from, at - LONGEST_ENDING), at));
  const open: number[] = [];
  /** The first separator that no file ending has followed yet. */
  let separator: number | undefined;
  let end = from;
  for (; end < limit; end++) {
    const character = text[end]!;
    if (NEVER_INSIDE.test(character)) break;
    if (CHINESE.test(character) && endsIn(DOCUMENT_ENDING, end)) break;
    const isSeparator = SEPARATORS.includes(character);
    const opens = OPENING.includes(character);
    const closes = CLOSING.indexOf(character);
    if (!isSeparator && !opens && closes < 0 && character !== '/') continue;

    const followsFile = endsIn(FILE_ENDING, end);
    if (followsFile) separator = undefined;
    if (closes >= 0 && text[open.pop() ?? from - 1] !== OPENING[closes]) break;
    if (followsFile && (isSeparator || opens)) break;
    if (isSeparator) separator ??= end;
    if (opens) open.push(end);
  }
  if (endsIn(FILE_ENDING, end)) separator = undefined;
  end = Math.min(end, separator ?? end, open[0] ?? end);
  return end - (/[.!?:,;]+$/.exec(text.slice(from, end))?.[0].length ?? 0);
}
