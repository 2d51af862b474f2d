import { createHash } from 'node:crypto';
import { fileId } from '@main/shared/agent-files/machine-files';
import { excerptOf, withoutFrontMatter } from '@main/shared/agent-files/text-excerpt';
import type { TextFileFacts } from '@main/shared/agent-files/text-files';
import type { RemoteMachine } from '@shared/machines';
import type { MemoryCandidate } from './memory-source';

/** An agent's persistent memory or instruction file. */
export interface MemoryFile extends MemoryCandidate, TextFileFacts, MemoryText {
  id: string;
}

/** The summary of a text that lists display. */
export interface MemoryText {
  preview: string;
  contentHash: string;
  /** The text doesn't fit into one message. It is listed without being read. */
  isTooLarge?: boolean;
}

export const TOO_LARGE: MemoryText = { preview: '', contentHash: '', isTooLarge: true };

export const PREVIEW_LENGTH = 180;

export function describeMemoryText(text: string): MemoryText {
  return {
    preview: excerptOf(withoutFrontMatter(text), PREVIEW_LENGTH),
    contentHash: hashMemoryContent(text),
  };
}

export function hashMemoryContent(content: string): string {
  return createHash('sha256').update(content, 'utf8').digest('hex').slice(0, 16);
}

export function memoryFileOf(
  machine: RemoteMachine | null,
  candidate: MemoryCandidate,
  { sizeBytes, updatedAt, preview, contentHash, isTooLarge }: TextFileFacts & MemoryText,
): MemoryFile {
  return {
    id: fileId(machine, candidate.filePath),
    ...candidate,
    sizeBytes,
    updatedAt,
    preview: preview || (isTooLarge ? '' : '（空白文件）'),
    contentHash,
    isTooLarge,
  };
}

export function newestFirst(files: MemoryFile[]): MemoryFile[] {
  return files.sort((a, b) => (a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0));
}
