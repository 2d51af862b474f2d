import type { ContentResource } from '../../readers/content-resource';
import type { PrepareContext } from '../../viewer-adapter';
import { resolveTableExtension } from './table-extension';
import type { WorkbookSnapshot } from './workbook-snapshot';
import { parseXlsxInWorker } from './xlsx-controller';

const DEFAULT_RECORD_LIMIT = 10_000;

export async function prepareTable(
  content: ContentResource,
  { signal, admission }: Pick<PrepareContext, 'signal' | 'admission'>,
): Promise<WorkbookSnapshot> {
  const { fileName, mimeType, fileSize } = await content.getMeta();
  const kind = resolveTableExtension({ fileName, mimeType, fileType: content.source.fileType });
  const buffer = await content.getArrayBuffer();
  signal.throwIfAborted();
  // The grid's code is large, and loads while the file is parsed. The viewer reports a failure to load it.
  import('./grid').catch(() => {});
  if (kind === 'xlsx') return parseXlsxInWorker(buffer, signal);

  const { parseDelimitedTable } = await import('./parse-delimited-table');
  const isPartial = admission?.mode === 'partial';
  const format = {
    separator: kind === 'tsv' ? ('\t' as const) : undefined,
    rowLimit: isPartial ? (admission.limit?.records ?? DEFAULT_RECORD_LIMIT) : undefined,
    isCutOff: isPartial && (fileSize === undefined || fileSize > buffer.byteLength),
  };
  return parseDelimitedTable(new Uint8Array(buffer), format, signal);
}
