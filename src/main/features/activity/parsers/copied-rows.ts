import { type Fields, textField } from '@shared/untyped-input';
import { LOG_CUT, type LogRow } from './shared/log-records';
import { extractAttachmentText } from './shared/message-content';

/**
 * A fork of a Claude Code session begins with a copy of its parent. Returns the copied rows. `isTyped` tells whether a
 * row is a prompt other than a command.
 */
export function copiedRows(rows: readonly LogRow[], isTyped: (row: Fields) => boolean): Set<LogRow> {
  const copied = new Set(rows.slice(0, endOfTerminalCopy(rows, isTyped)));
  // The desktop app queues a fork's first prompt before it makes the copy, so the copied rows are older.
  const first = rows.find((row): row is Fields => row !== LOG_CUT && Boolean(row.timestamp));
  let forkedAt = first?.type === 'queue-operation' ? String(first.timestamp) : '';
  for (const row of rows) {
    if (row === LOG_CUT) continue;
    const isOlder = (textField(row, 'timestamp') ?? forkedAt) < forkedAt;
    if (isOlder || row.forkedFrom) copied.add(row);
    // Messages that follow are only older if the clock was put back.
    else if (row.message) forkedAt = '';
  }
  return copied;
}

/**
 * Prompts that the terminal has copied have a new `promptId`, but the `turnPromptId` of the parent. What follows the last
 * of them isn't marked, so the copy ends where the fork was opened, or at the next prompt.
 */
function endOfTerminalCopy(rows: readonly LogRow[], isTyped: (row: Fields) => boolean): number {
  let last = -1;
  for (const [index, row] of rows.entries()) {
    if (row === LOG_CUT || !row.turnPromptId) continue;
    if (row.turnPromptId !== row.promptId) last = index;
    else if (isTyped(row)) break;
  }
  if (last < 0) return 0;
  // Other programs that continue the fork log prompts without these ids.
  const isOwn = (row: LogRow) =>
    row === LOG_CUT || Boolean(row.turnPromptId) || isSessionStart(row) || isTyped(row);
  const end = rows.findIndex((row, index) => index > last && isOwn(row));
  return end < 0 ? rows.length : end;
}

const isSessionStart = (row: Fields) => extractAttachmentText(row).hookEvent.startsWith('SessionStart');
