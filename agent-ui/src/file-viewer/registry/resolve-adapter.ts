/*
 * Chooses an adapter by going from declared facts to content. The explicit file type is looked up
 * first, then the MIME type, then the extension, and the first hit wins. If all miss, the first
 * bytes are offered to the sniffers in registration order, and a head that looks like text falls
 * back to the `text` adapter. The result also names the step that decided; undefined means that
 * nothing fits.
 */
import type { ContentResource } from '../readers/content-resource';
import { mimeEssence, sourceFileName } from '../readers/source-details';
import type { ResolutionFacts, ViewerAdapter } from '../viewer-adapter';
import type { ViewerSource } from '../viewer-source';
import { type AdapterRegistry, type WarningSettings, warnInDevelopment } from './adapter-registry';
import { normalizeExtension, normalizeFileType } from './file-types';

export interface AdapterResolution {
  adapter: ViewerAdapter;
  reason: 'fileType' | 'mimeType' | 'extension' | 'sniff' | 'fallback-text';
}

const SNIFFED_BYTES = 512;
const MAX_CONTROL_SHARE = 0.05;

/** Picks the adapter for a source. The content is read only if its type and name decide nothing. */
export async function resolveAdapter(
  registry: AdapterRegistry,
  source: ViewerSource,
  content: ContentResource | undefined,
  settings?: WarningSettings,
): Promise<AdapterResolution | undefined> {
  const facts = resolutionFacts(source);
  const declared = resolveByFacts(registry, facts, settings);
  // A reference source stops here even when content is given, so it is not read.
  if (declared || !content || source.mode === 'reference') return declared;

  const head = await content.getHeadBytes(SNIFFED_BYTES);
  const sniffed = registry.adapters.find(({ match }) => match.sniff?.(head, facts));
  if (sniffed) return { adapter: sniffed, reason: 'sniff' };
  const textAdapter = registry.byFileType.get('text');
  return textAdapter && !looksBinary(head) ? { adapter: textAdapter, reason: 'fallback-text' } : undefined;
}

function resolutionFacts(source: ViewerSource): ResolutionFacts {
  const fileName = sourceFileName(source);
  // Without the dot test a name such as `README` would yield itself as the extension; `a.` yields
  // none.
  const extension = fileName?.includes('.') ? normalizeExtension(fileName.split('.').at(-1)!) : '';
  return {
    fileName,
    extension: extension || undefined,
    explicitFileType: normalizeFileType(source.fileType ?? '') || undefined,
    mimeType: (source.kind === 'file' && mimeEssence(source.file.type)) || undefined,
  };
}

function resolveByFacts(
  registry: AdapterRegistry,
  facts: ResolutionFacts,
  settings: WarningSettings | undefined,
): AdapterResolution | undefined {
  const { explicitFileType = '', mimeType = '', extension = '' } = facts;
  const byFileType = registry.byFileType.get(explicitFileType);
  if (byFileType) return { adapter: byFileType, reason: 'fileType' };
  // An unknown type only warns, and the search goes on with the MIME type and extension.
  if (explicitFileType) {
    const known = [...registry.byFileType.keys()].join(', ') || '(none)';
    warnInDevelopment(
      `[FileViewer] Explicit fileType "${explicitFileType}" did not match any adapter. Registered fileTypes: ${known}.`,
      settings,
    );
  }
  const byMimeType = registry.byMimeType.get(mimeType);
  if (byMimeType) return { adapter: byMimeType, reason: 'mimeType' };
  const byExtension = registry.byExtension.get(extension);
  return byExtension && { adapter: byExtension, reason: 'extension' };
}

function looksBinary(head: Uint8Array): boolean {
  // Bytes 9 to 13 are white space.
  const controls = head.filter((byte) => byte < 9 || (byte > 13 && byte < 32));
  // One NUL byte is enough. Otherwise the share must exceed the limit: in 20 bytes one control
  // byte passes, as 1 is not above 20 * 0.05, and two do not. An empty head counts as text.
  return controls.includes(0) || controls.length > head.length * MAX_CONTROL_SHARE;
}
