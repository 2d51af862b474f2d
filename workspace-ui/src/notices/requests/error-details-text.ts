import { extractErrorIds } from './error-ids';
import { feedbackLabels } from './feedback-labels';

/** What the user sees of an error, and below it what the server's operators need and isn't said there yet. */
export function errorDetailsText(title: string, body: string, error: unknown): string {
  const shown = `${title}\n${body}`;
  const { code, statusCode, requestId, logId } = extractErrorIds(error, shown);
  const labels = feedbackLabels();
  const missing = (label: string, id?: string) => (id && !shown.includes(id) ? `${label}: ${id}` : '');
  const lines = [
    title,
    body,
    missing(labels.code, code),
    // A number of three digits may stand in the text by chance.
    statusCode ? `${labels.statusCode}: ${statusCode}` : '',
    missing(labels.requestId, requestId),
    missing('Log ID', logId),
  ];
  return lines.filter((line) => line.trim()).join('\n');
}
