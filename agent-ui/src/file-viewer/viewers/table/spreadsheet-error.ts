const REASONS = [
  'encrypted-spreadsheet',
  'corrupt-or-unsupported-spreadsheet',
  'spreadsheet-security-limit',
] as const;

export type SpreadsheetDownloadReason = (typeof REASONS)[number];

export const spreadsheetError = (downloadReason: SpreadsheetDownloadReason, message: string) =>
  Object.assign(new Error(message), { downloadReason });

export const encryptedSpreadsheet = (message = 'Encrypted spreadsheet') =>
  spreadsheetError('encrypted-spreadsheet', message);

export const corruptSpreadsheet = (message: string) =>
  spreadsheetError('corrupt-or-unsupported-spreadsheet', message);

export const spreadsheetOverLimit = (message: string) =>
  spreadsheetError('spreadsheet-security-limit', message);

export function resolveDownloadReason(error: unknown): SpreadsheetDownloadReason {
  const given = error instanceof Error && 'downloadReason' in error ? error.downloadReason : undefined;
  return REASONS.find((reason) => reason === given) ?? 'corrupt-or-unsupported-spreadsheet';
}
