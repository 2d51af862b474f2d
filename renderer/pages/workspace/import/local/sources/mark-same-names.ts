import type { LocalUploadResourceItem } from './local-upload-item';

/** Marks the items that would arrive at one address, where the last would replace the others. */
export function markSameNames(
  items: readonly LocalUploadResourceItem[],
  errorMessage: string,
): { items: readonly LocalUploadResourceItem[]; hasSameNames: boolean } {
  const counts = new Map<string, number>();
  const sendable = items.filter(({ kind, status }) => kind === 'file' && status !== 'error');
  for (const { relativePath } of sendable) counts.set(relativePath, (counts.get(relativePath) ?? 0) + 1);
  const marked = new Set(sendable.filter(({ relativePath }) => counts.get(relativePath)! > 1));
  return {
    items: items.map((item) => (marked.has(item) ? { ...item, status: 'error', errorMessage } : item)),
    hasSameNames: marked.size > 0,
  };
}
