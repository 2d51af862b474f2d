import {
  FULL_ADMISSION,
  type PartialLimit,
  type PreviewAdmission,
} from '@agent-ui/file-viewer/admission/preview-admission';
import { uriBaseName } from '@shared/slash-paths';
import { lineOffsets } from '@ui-base/text/split-lines';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { PreviewSource, SourcePart } from '@workspace-ui/components/file-preview/model/preview-source';
import { readText, WHOLE_FILE } from '@workspace-ui/server/content';
import { isMemoryUri } from '@workspace-ui/server/path-rules';
import type { BodyCacheEntry } from './body-cache';
import { headOfText } from './head-of-text';
import {
  type FileRead,
  type HintReader,
  hasConflictTrailer,
  isWikiPage,
  shapeText,
} from './read-file-content';
import { isDamagedText, restoreEncoding } from './restore-encoding';

export interface PreviewText extends FileRead, Pick<PreviewSource, 'part' | 'size' | 'identity'> {}

export interface PreviewTextRequest {
  client: KxClient;
  uri: string;
  /** Its signal ends with this load. */
  options: RequestOptions & { signal: AbortSignal };
  /** The size of the stored file, if the server has told it. */
  size?: number | Promise<number | undefined>;
  hintReader?: HintReader;
  bodyCache?: BodyCacheEntry;
}

type Publish = (text: PreviewText) => void;

const FIRST_LINES = 2000;
/** For a partial view whose limit names no lines. */
const PARTIAL_LINES = 10_000;
/** No viewer asks about a smaller file, so it is read without loading their rules. */
const SMALL_FILE_BYTES = 2 * 1024 * 1024;
/** Their viewers draw nothing, or something wrong, from a part of the text. */
const NEEDS_WHOLE_TEXT = /\.(?:html?|diff|patch|jsonl?|csv|tsv)$/i;

/** Reads a text file as far as its viewer shows it. Publishes the first lines of a long text before the rest. */
export async function readPreviewText(request: PreviewTextRequest, publish: Publish): Promise<void> {
  const { uri, bodyCache } = request;
  const cached = bodyCache?.read();
  if (cached !== undefined) return publishWhole(request, cached, publish);
  // The server's fields at the end of a memory can't be told from the text of a part.
  const needsWholeText = NEEDS_WHOLE_TEXT.test(uri) || isMemoryUri(uri);
  return needsWholeText ? readAtOnce(request, publish) : readInSteps(request, publish);
}

async function readAtOnce(request: PreviewTextRequest, publish: Publish): Promise<void> {
  const { client, uri, options, bodyCache } = request;
  const size = await request.size;
  const { mode, limit } = await admit(uri, size);
  // The viewer sees the size, and offers the download.
  if (mode === 'download') return publish({ ...(await shapeText(uri, '', 'plain')), size });
  if (mode === 'partial') {
    const limits = withLineLimit(limit);
    const head = headOfText(await readText(client, uri, { limit: limits.lines + 1 }, options), limits);
    const part = head.isCut ? { size, part: { lines: head.lines } } : undefined;
    return publish({ ...(await shapeText(uri, head.content, 'plain')), ...part });
  }
  const text = await restoreEncoding(await readText(client, uri, {}, options), client, uri, options);
  if (!options.signal.aborted) bodyCache?.write(text);
  return publishWhole(request, text, publish);
}

/** The rest isn't appended: the file is read anew, because it may have changed meanwhile. */
async function readInSteps(request: PreviewTextRequest, publish: Publish): Promise<void> {
  const { client, uri, options } = request;
  const identity = {};
  const show: Publish = (text) => publish({ ...text, identity });
  const start = await readText(client, uri, { limit: FIRST_LINES + 1 }, options);
  const head = headOfText(start, { lines: FIRST_LINES });
  if (!head.isCut) return publishWhole(request, await restoreEncoding(start, client, uri, options), show);

  const shaped = await shapeText(uri, head.content, 'undecided');
  const showHead = (part: SourcePart) => show({ ...shaped, part: { lines: head.lines, ...part } });
  const askForRest = async (rest: 'large' | 'failed') => {
    await new Promise<void>((readRest) => showHead({ rest, readRest }));
    showHead({ rest: 'loading' });
  };
  // A text in another encoding is shown once it can be read.
  const isReadable = !isDamagedText(start);
  if (isReadable) showHead({ rest: 'loading' });

  const admission = await admit(uri, await request.size);
  const isPartial = admission.mode === 'partial';
  if (admission.mode === 'download') return showHead({});
  if (admission.mode === 'confirm' && isReadable) await askForRest('large');

  const limit = isPartial ? withLineLimit(admission.limit).lines + 1 : WHOLE_FILE;
  const readRest = async () => {
    const text = await readText(client, uri, { limit }, options);
    return isPartial ? text : restoreEncoding(text, client, uri, options);
  };
  let text: string | undefined;
  while (text === undefined) {
    text = await readRest().catch((error) => {
      if (options.signal.aborted) throw error;
      return undefined;
    });
    if (text === undefined) await askForRest('failed');
  }

  // The file may be larger than its listing says.
  const judged = isPartial ? admission : await admit(uri, text.length);
  if (judged.mode !== 'partial' && judged.mode !== 'download') return publishWhole(request, text, show);
  const shown = judged.mode === 'partial' ? headOfText(text, withLineLimit(judged.limit)) : head;
  const totalLines = isPartial ? undefined : [...lineOffsets(text)].length;
  const part = shown.isCut ? { lines: shown.lines, totalLines } : undefined;
  show({ ...(await shapeText(uri, shown.content, 'undecided')), part });
}

/** Conflict blocks are hidden until it is known whether the file belongs to a wiki. Elsewhere they are its text. */
async function publishWhole(request: PreviewTextRequest, text: string, publish: Publish): Promise<void> {
  const { client, uri, options, hintReader } = request;
  const isUndecided = await hasConflictTrailer(uri, text);
  publish(await shapeText(uri, text, isUndecided ? 'undecided' : 'plain'));
  if (!isUndecided) return;
  const isWiki = await isWikiPage(client, uri, options, hintReader);
  publish(await shapeText(uri, text, isWiki ? 'wiki' : 'plain'));
}

/** Asks the file's viewer, whose rules load with its code. */
async function admit(uri: string, size = 0): Promise<PreviewAdmission> {
  if (size <= SMALL_FILE_BYTES) return FULL_ADMISSION;
  const { admitFile } = await import('@workspace-ui/components/file-preview/viewer-host/admit-file');
  return admitFile(uriBaseName(uri), size);
}

const withLineLimit = ({ bytes, lines, records }: PartialLimit = {}) => ({
  bytes,
  lines: lines ?? records ?? PARTIAL_LINES,
});
