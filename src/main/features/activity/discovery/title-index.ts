import { textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import { normalizeAgentTitle } from '../parsers/shared/prompt-text';

/** The titles of an agent's sessions, by its own ids. */
export type SessionTitles = ReadonlyMap<string, string>;

/** Parses an agent's session index. Renaming a session appends another line for it. */
export function parseSessionIndexTitles(text: string): SessionTitles {
  const titles = new Map<string, string>();
  for (const line of text.split('\n')) {
    const fields = safeParseJsonObject(line);
    const id = textField(fields, 'id')?.trim();
    const title = normalizeAgentTitle(textField(fields, 'thread_name') ?? textField(fields, 'title'));
    if (id && title) titles.set(id, title);
  }
  return titles;
}
