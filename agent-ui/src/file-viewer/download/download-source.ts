import { saveBlob } from '@ui-base/files/save-blob';
import { ContentResource } from '../readers/content-resource';
import type { PreviewReader } from '../readers/open-readers';
import { ResourceNetworkError } from '../readers/reader-errors';
import { sourceFileName } from '../readers/source-details';
import type { ViewerSource } from '../viewer-source';

interface SaveAsHost {
  /** A page may define this hook to save files in its own way. */
  __AGENTIC_FILE_VIEWER_SAVE_AS__?(file: { bytes: Uint8Array; fileName: string }): unknown;
}

const DOWNLOAD_PROTOCOLS = ['http:', 'https:', 'blob:'];

/** Saves the source's own bytes. `main` is the preview's reader, if it is still open and may have them. */
export async function downloadSource(
  source: ViewerSource,
  main: PreviewReader | undefined,
  signal: AbortSignal,
) {
  const content = await readForDownload(source, main, signal);
  signal.throwIfAborted();
  const fileName = sourceFileName(source) || 'download';
  if (typeof content === 'string') return clickDownloadLink(content, fileName);
  if (!(await trySaveAs(content, fileName))) saveBlob(content, fileName);
}

/** Returns the bytes, or an address if the platform has to fetch them itself. */
async function readForDownload(source: ViewerSource, main: PreviewReader | undefined, signal: AbortSignal) {
  const href = source.kind === 'url' ? validateDownloadHref(source.url) : undefined;
  if (main instanceof ContentResource) return main.getOriginalBlob();
  if (href && (main || source.mode === 'reference')) return href;

  const reader = new ContentResource(source, { signal });
  try {
    return await reader.getOriginalBlob();
  } catch (failure) {
    if (href && failure instanceof ResourceNetworkError) return href;
    throw failure;
  } finally {
    reader.dispose();
  }
}

function validateDownloadHref(address: string): string {
  const url = address.trim() && URL.canParse(address, document.baseURI) && new URL(address, document.baseURI);
  if (url && DOWNLOAD_PROTOCOLS.includes(url.protocol)) return url.href;
  throw new Error('The file download address is invalid or unsupported.');
}

async function trySaveAs(content: Blob, fileName: string): Promise<boolean> {
  const saveAs = (globalThis as SaveAsHost).__AGENTIC_FILE_VIEWER_SAVE_AS__;
  if (!saveAs) return false;
  try {
    await saveAs({ bytes: new Uint8Array(await content.arrayBuffer()), fileName });
    return true;
  } catch {
    return false;
  }
}

function clickDownloadLink(href: string, download: string): void {
  Object.assign(document.createElement('a'), {
    href,
    download,
    target: '_blank',
    rel: 'noopener noreferrer',
  }).click();
}
