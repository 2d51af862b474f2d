import { SESSION_START_PREVIEW_CHARS, type SessionStartInfo } from '@shared/sessions';
import { replaceElements } from './tagged-elements';

/** The opening tag of the blocks that the memory plug-ins inject into a conversation. */
export const CONTEXT_TAG = '<quorindale-context';
const DIGEST_MARKER = 'Quorindale memory digest:';

const CONTEXT_OPENING = /<(quorindale-context)/gi;
const CONTEXT_ATTRIBUTES = /<quorindale-context[^<>]*/gi;
const SESSION_START_SOURCE =
  /\bsource\s*=\s*["'](?:session-start|startup|resume|compact|clear|session-history)["']/i;

export function hasQuorindaleContext(text: string): boolean {
  return text.includes(CONTEXT_TAG) || text.includes(DIGEST_MARKER);
}

/** Whether a context came with the start of the session and not with one prompt. */
export function isSessionStartKxContext(text: string, hookEvent = ''): boolean {
  if (/^SessionStart\b/i.test(hookEvent)) return true;
  return (text.match(CONTEXT_ATTRIBUTES) ?? []).some(hasSessionStartSource);
}

export function hasSessionStartSource(text: string): boolean {
  return SESSION_START_SOURCE.test(text);
}

export function buildSessionStartInfo(rawText: string, timestamp: string): SessionStartInfo {
  // Stop at the last ">": unclosed tags after it would make the regular expression quadratic.
  const lastTagEnd = rawText.lastIndexOf('>') + 1;
  const withoutTags = rawText.slice(0, lastTagEnd).replace(/<[^>]+>/g, ' ') + rawText.slice(lastTagEnd);
  return {
    chars: rawText.length,
    fullText: rawText,
    preview: withoutTags.replace(/\s+/g, ' ').trim().slice(0, SESSION_START_PREVIEW_CHARS),
    timestamp,
  };
}

export function removeContextBlocks(text: string, replacement = ''): string {
  return replaceElements(text, CONTEXT_OPENING, replacement);
}
