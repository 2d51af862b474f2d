export type TableExtension = 'xlsx' | 'tsv' | 'csv';

interface FileFacts {
  fileName?: string;
  fileType?: string;
  mimeType?: string;
}

const FORMATS: [TableExtension, string][] = [
  ['xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'],
  ['tsv', 'text/tab-separated-values'],
  ['csv', 'text/csv'],
];

export function resolveTableExtension({
  fileName,
  fileType,
  mimeType,
}: FileFacts): TableExtension | undefined {
  const extension = fileName?.match(/\.([^./\\]*)$/)?.[1];
  const candidates = [extension, fileType, mimeType].map((text) => text?.split(';')[0]?.trim().toLowerCase());
  return FORMATS.find((names) => names.some((name) => candidates.includes(name)))?.[0];
}
