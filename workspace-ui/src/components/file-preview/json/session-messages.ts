import { parseJson } from '@shared/untyped-input';
import { isFilledText, isPlainObject, type PlainObject, textOrNothing } from '@ui-base/records/plain-object';
import type { PreviewSource } from '../model/preview-source';

export interface SessionMessage {
  id: string;
  role: string;
  content: string;
  createdAt?: string;
}

const SESSION_FILE = /^(~|user\/[^/]+)\/sessions\/([^/]+\/)+messages\.jsonl$/;
const CONTEXT_TYPES: readonly unknown[] = [undefined, 'memory', 'resource', 'skill'];

/** Whether the source is the whole conversation record of a session. */
export function isSessionMessagesFile({ fileName, path, part }: PreviewSource): boolean {
  const location = /^halvet:\/\/(.*)$/is.exec(path)?.[1] ?? '';
  const hasDotSegment = location.split('/').some((segment) => segment === '.' || segment === '..');
  return fileName === 'messages.jsonl' && !part && SESSION_FILE.test(location) && !hasDotSegment;
}

/** Returns nothing unless every line is a message, so that no part of the record is hidden from the reader. */
export function parseSessionMessages(text: string): SessionMessage[] | undefined {
  const messages: SessionMessage[] = [];
  for (const line of text.split('\n').filter(isFilledText)) {
    const record = parseRecord(line);
    const content = record && messageContent(record);
    if (!record || !isFilledText(record.role) || !isFilledText(content)) return undefined;
    messages.push({
      id: textOrNothing(record.id) ?? `message-${messages.length}`,
      role: record.role,
      content,
      createdAt: textOrNothing(record.created_at) ?? textOrNothing(record.createdAt),
    });
  }
  return messages.length > 0 ? messages : undefined;
}

function parseRecord(line: string): PlainObject | undefined {
  const value = parseJson(line);
  return isPlainObject(value) ? value : undefined;
}

function messageContent({ content = '', parts = [] }: PlainObject): string | undefined {
  if (typeof content !== 'string' || !Array.isArray(parts)) return undefined;
  const texts = parts.map(partText);
  if (texts.includes(undefined)) return undefined;
  const joined = texts.join('\n\n');
  return joined && content && joined !== content ? undefined : joined || content;
}

function partText(part: unknown): string | undefined {
  if (!isPlainObject(part)) return undefined;
  switch (part.type) {
    case 'text':
      return textOrNothing(part.text);
    case 'image_url':
      return isImageUrl(part.image_url) ? keyLines(part) : undefined;
    case 'context':
      return areTexts(part.uri, part.abstract) && CONTEXT_TYPES.includes(part.context_type)
        ? keyLines(part)
        : undefined;
    case 'tool':
      return toolText(part);
    default:
      return undefined;
  }
}

function toolText(part: PlainObject): string | undefined {
  if (!areTexts(part.tool_name, part.toolName, part.tool_status, part.toolStatus)) return undefined;
  const heading = [part.tool_name ?? part.toolName ?? 'tool', part.tool_status ?? part.toolStatus]
    .filter(Boolean)
    .join(' · ');
  const output = part.tool_output ?? part.toolOutput;
  return output === undefined ? heading : `${heading}\n${valueText(output)}`;
}

function isImageUrl(value: unknown): boolean {
  return isPlainObject(value) ? isFilledText(value.url) && areTexts(value.detail) : isFilledText(value);
}

function keyLines(part: PlainObject): string {
  return Object.entries(part)
    .map(([key, value]) => `${key}: ${valueText(value)}`)
    .join('\n');
}

const valueText = (value: unknown) => textOrNothing(value) ?? JSON.stringify(value, null, 2);

/** Each value is a text or absent. */
const areTexts = (...values: unknown[]) =>
  values.every((value) => value === undefined || typeof value === 'string');
