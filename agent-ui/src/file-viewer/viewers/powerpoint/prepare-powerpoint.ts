import {
  buildPresentation,
  RECOMMENDED_ZIP_LIMITS as LIMITS,
  type PptxFiles,
  type PresentationData,
  parseZipLazyMedia,
} from '@aiden0z/pptx-renderer';
import { thrownMessage } from '@shared/thrown-values';
import type { ContentResource } from '../../readers/content-resource';
import { DownloadFallbackError } from '../../readers/reader-errors';
import type { PrepareContext } from '../../viewer-adapter';
import { listOfficeEntries, rebuildOfficeZip } from '../../zip/rebuild-office-zip';
import { type Bytes, leadingSignature, SIGNATURES, ZipPreflightError } from '../../zip/zip-format';
import { SLIDE_TRANSLATION } from './slide-translation';

const ZIP_SIGNATURES = [SIGNATURES.localHeader, SIGNATURES.endRecord, SIGNATURES.dataDescriptor];
const LIMIT_PREFIX = 'PPTX zip limit exceeded:';
const DECLARATION = /<!(DOCTYPE|ENTITY)/i;

const encrypted = () => new DownloadFallbackError('Encrypted PPTX', 'encrypted-pptx');
const corrupt = (message: string) => new DownloadFallbackError(message, 'corrupt-or-unsupported-pptx');

/** Checks the archive and reads the presentation. Each slide is parsed when it is first drawn. */
export async function preparePowerPoint(
  content: ContentResource,
  { signal }: Pick<PrepareContext, 'signal'>,
): Promise<PresentationData> {
  const archive = new Uint8Array(await content.getArrayBuffer());
  signal.throwIfAborted();
  const signature = leadingSignature(archive) ?? 0;
  if (signature === SIGNATURES.compoundFile) throw encrypted();
  if (!ZIP_SIGNATURES.includes(signature)) throw corrupt('Not a ZIP-based PPTX file');

  const files = await readFiles(archive, signal);
  signal.throwIfAborted();
  checkFiles(files);
  for (const parts of [files.slideRels, files.slideLayoutRels, files.slideMasterRels]) {
    for (const [name, xml] of parts) parts.set(name, withoutExternalMedia(xml));
  }
  const presentation = buildPresentation(files, { lazySlides: true });
  if (presentation.slides.length === 0) throw corrupt('No valid slides found');
  return presentation;
}

async function readFiles(archive: Bytes, signal: AbortSignal): Promise<PptxFiles> {
  try {
    const entries = listWithinLimits(archive);
    const { rebuilt } = await rebuildOfficeZip(archive, entries, SLIDE_TRANSLATION, signal);
    return await parseZipLazyMedia(rebuilt.buffer, LIMITS);
  } catch (error) {
    signal.throwIfAborted();
    if (error instanceof DownloadFallbackError) throw error;
    const message = thrownMessage(error);
    const isLimit =
      error instanceof ZipPreflightError ? error.isSecurityLimit : message.startsWith(LIMIT_PREFIX);
    throw isLimit ? new DownloadFallbackError(message, 'pptx-security-limit') : corrupt(message);
  }
}

/** Applies the renderer's limits before anything is unpacked. */
function listWithinLimits(archive: Bytes) {
  const entries = listOfficeEntries(archive);
  if (entries.some((entry) => entry.encrypted)) throw encrypted();
  if (entries.length > LIMITS.maxEntries) throw new Error(`${LIMIT_PREFIX} too many entries`);
  const sizes = entries.map((entry) => entry.uncompressedSize);
  if (Math.max(...sizes) > LIMITS.maxEntryUncompressedBytes)
    throw new Error(`${LIMIT_PREFIX} entry too large`);
  if (sizes.reduce((total, size) => total + size, 0) > LIMITS.maxTotalUncompressedBytes) {
    throw new Error(`${LIMIT_PREFIX} total too large`);
  }
  return entries;
}

function checkFiles({ contentTypes, presentation, slides, slideRels }: PptxFiles): void {
  if (!contentTypes || !presentation) throw corrupt('Missing required PPTX core entries');
  if (slides.size === 0) throw corrupt('No valid slides found');
  if ([contentTypes, presentation, ...slides.values()].some((xml) => DECLARATION.test(xml))) {
    throw corrupt('XML contains DTD/ENTITY declarations');
  }
  if ([...slideRels.values()].some((xml) => DECLARATION.test(xml))) {
    throw corrupt('Relationship XML contains DTD/ENTITY');
  }
}

/** The renderer would fetch linked pictures and videos, and so tell their server that the file was opened. */
function withoutExternalMedia(xml: string): string {
  const relationships = new DOMParser().parseFromString(xml, 'application/xml');
  for (const relationship of relationships.querySelectorAll('[Target]')) {
    if (URL.canParse(relationship.getAttribute('Target')!) && !isHyperlink(relationship))
      relationship.remove();
  }
  return new XMLSerializer().serializeToString(relationships);
}

const isHyperlink = (relationship: Element) => relationship.getAttribute('Type')?.endsWith('/hyperlink');
