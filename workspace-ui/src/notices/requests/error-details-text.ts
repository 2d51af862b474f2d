import { extractErrorIds } from './error-ids';
import { feedbackLabels } from './feedback-labels';

/**
 * Builds the text to copy: the visible message, followed by any request ids that it doesn't already contain.
 */
export function errorDetailsText(title: string, body: string, error: unknown): string {
  const shown = `${title}\n${body}`;
  const { code, statusCode, requestId, logId } = extractErrorIds(error, shown);
  const labels = feedbackLabels();
  const missing = (label: string, id?: string) => (id && !shown.includes(id) ? `${label}: ${id}` : '');
  const lines = [
    title,
    body,
    missing(labels.code, code),
    // Always add the status code: a three-digit number may appear in the text by chance.
    statusCode ? `${labels.statusCode}: ${statusCode}` : '',
    missing(labels.requestId, requestId),
    missing('Log ID', logId),
  ];
  return lines.filter((line) => line.trim()).join('\n');
}
