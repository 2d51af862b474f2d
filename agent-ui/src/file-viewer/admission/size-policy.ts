/*
 * Decides from a file's size whether it is previewed in full, after a question, in part or not at
 * all. Limits are merged and checked once per extension when the policy is built; an assessment
 * then picks the limits for the file, probes the size if none is declared, and compares. The hard
 * limit is also handed to the reader, because a declared size may be wrong.
 */
import type { ContentResource } from '../readers/content-resource';
import { lastExtension, mimeEssence } from '../readers/source-details';
import {
  type AssessmentContext,
  FULL_ADMISSION,
  type PartialLimit,
  type PreviewAdmission,
} from './preview-admission';
import { type FileSizeLimits, type FileSizeOptions, mergeSizeLimits } from './size-limits';

export interface SizePolicy {
  /** Also arms the reader's read limit, which stops a file that turns out larger than declared. */
  assess(content: ContentResource, context: AssessmentContext): Promise<PreviewAdmission>;
  resolve(context: AssessmentContext): FileSizeLimits;
  extensionFor(context: AssessmentContext): string | undefined;
}

export type PartialRule =
  PartialLimit | ((context: AssessmentContext, extension: string | undefined) => PartialLimit | undefined);

/** Builds an adapter's `assess` from its byte limits. Throws at once on a bad configuration. */
export function createSizePolicy(
  extensions: readonly string[],
  defaults: FileSizeOptions,
  overrides?: FileSizeOptions,
  partial?: PartialRule,
  mimeExtensions: Record<string, string> = {},
  resolveExtension?: (context: AssessmentContext) => string | undefined,
): SizePolicy {
  const overridden = overridesByExtension(extensions, overrides);
  const baseLimits = mergeSizeLimits(defaults, overrides);
  // A general override beats a default for one extension. With defaults of 10 and 2 for svg, an
  // override of 5 gives svg 5 as well, unless the overrides name svg themselves.
  const limitsByExtension = new Map(
    extensions.map((extension) => [
      extension,
      mergeSizeLimits(defaults, defaults.byExtension?.[extension], overrides, overridden.get(extension)),
    ]),
  );

  function extensionFor(context: AssessmentContext): string | undefined {
    if (resolveExtension) return resolveExtension(context);
    // The file name decides before the file type, and the MIME type is consulted only if neither
    // is a supported extension.
    const known = [lastExtension(context.fileName ?? ''), context.fileType].find((candidate) =>
      extensions.includes(candidate),
    );
    return known ?? mimeExtensions[mimeEssence(context.mimeType ?? '')];
  }

  function resolve(context: AssessmentContext): FileSizeLimits {
    return limitsByExtension.get(extensionFor(context) ?? '') ?? baseLimits;
  }

  async function assess(content: ContentResource, context: AssessmentContext): Promise<PreviewAdmission> {
    // The type given with the source wins over the one in the context.
    const typed = { ...context, fileType: content.source.fileType?.toLowerCase() || context.fileType };
    const limit = typeof partial === 'function' ? partial(context, extensionFor(typed)) : partial;
    // A limit that no layer sets counts as switched off.
    const { softBytes = false, hardBytes = false } = resolve(typed);
    const size = context.size ?? (await probeSize(content, softBytes, hardBytes, limit !== undefined));

    // The hard limit comes first, as a file over it is over the soft one too.
    if (exceeds(size, hardBytes)) {
      return limit ? { mode: 'partial', limit } : { mode: 'download', reason: 'oversized' };
    }
    content.setReadLimit(hardBytes);
    return exceeds(size, softBytes) ? { mode: 'confirm', reason: 'oversized' } : FULL_ADMISSION;
  }

  return { assess, resolve, extensionFor };
}

function overridesByExtension(extensions: readonly string[], overrides: FileSizeOptions | undefined) {
  const byExtension = new Map<string, FileSizeLimits>();
  for (const [key, limits] of Object.entries(overrides?.byExtension ?? {})) {
    // Accepts ".SVG" and "svg" alike.
    const extension = key.toLowerCase().replace(/^\./, '');
    if (!extensions.includes(extension)) throw new TypeError(`Unsupported file size extension: ${key}`);
    byExtension.set(extension, limits);
  }
  return byExtension;
}

/** Reads one byte past the limit that decides, which is enough to tell on which side of it the file is. */
async function probeSize(
  content: ContentResource,
  soft: number | false,
  hard: number | false,
  canShowPart: boolean,
): Promise<number | undefined> {
  // With limits of 10 and 20, a file that may be shown in part is probed with 21 bytes, since the
  // hard limit picks that mode. Otherwise 11 bytes settle whether to ask, and the read limit
  // covers the rest.
  const length = (canShowPart ? [hard, soft] : [soft, hard]).find((limit) => limit !== false);
  // With both checks off no size matters, and the file is admitted in full without a read.
  if (length === undefined) return undefined;
  if (!canShowPart) content.setReadLimit(hard);
  const head = await content.getHeadBytes(length + 1);
  const { fileSize = 0 } = await content.getMeta();
  // The metadata may lack the size or understate it, so the bytes actually read set the minimum.
  return Math.max(fileSize, head.byteLength);
}

function exceeds(size: number | undefined, limit: number | false): boolean {
  return size !== undefined && limit !== false && size > limit;
}
