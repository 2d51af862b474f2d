import type { MemoryCategoryCounts, MemoryChangeItem } from '@shared/memories';
import { splitUriDisplay } from './memory-uris';

const SUMMARY_CHARS = 180;

export function splitChangeUri(uri: string): { fileName: string; directory: string } {
  const { title, directory } = splitUriDisplay(uri);
  return { fileName: title, directory };
}

/** Returns the beginning of a memory's text, without its front matter and heading marks. */
export function summarizeContent(text: string | undefined): string {
  const summary = (text ?? '')
    .replace(/^---[\s\S]*?---\s*/, '')
    .replace(/^#+\s*/gm, '')
    .replace(/\s+/g, ' ')
    .trim();
  return summary.length > SUMMARY_CHARS ? `${summary.slice(0, SUMMARY_CHARS - 1)}…` : summary;
}

export function countMemoryCategories(changes: readonly MemoryChangeItem[]): MemoryCategoryCounts {
  const counts: MemoryCategoryCounts = {};
  for (const { memoryCategory } of changes) counts[memoryCategory] = (counts[memoryCategory] ?? 0) + 1;
  return counts;
}
