import { joinLines, splitLines } from '@ui-base/text/split-lines';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { isWikiFile } from '@workspace-ui/compile/compile-targets';
import { readText, WHOLE_FILE } from '@workspace-ui/server/content';
import { COMPILE_TARGET_TAG, type ResourceTags } from '@workspace-ui/server/files';
import { isMarkdownFile, isMemoryUri } from '@workspace-ui/server/path-rules';
import { readConflictTrailer } from '../wiki-metadata/load-wiki-metadata';
import type { BodyCacheEntry } from './body-cache';
import { stripMemoryFields, trailerFileKind } from './strip-memory-fields';

/** Returns the file's tags if the browser has asked for them already. */
export type HintReader = () => Promise<ResourceTags | undefined> | undefined;

export interface FileRead {
  /** The text to show, without the server's trailers. */
  content: string;
  truncated: boolean;
  wiki: boolean;
  /** The whole stored text of a wiki file. */
  wikiSource?: string;
  hasWikiTrailer: boolean;
  /** A wiki file with a complete conflict trailer, which only a compilation writes. */
  compileOutput: boolean;
  /** Settles whether the file is a wiki file. Resolves with nothing when this read stays right. */
  resolveWiki?(): Promise<FileRead | undefined>;
}

export interface FileReadOptions {
  /** Reads the whole file by default. */
  lineLimit?: number;
  /** The caller knows that the file is a wiki file. */
  wiki?: boolean;
  hintReader?: HintReader;
  /** Returns at once with any conflict blocks hidden, and leaves the decision to `resolveWiki`. */
  deferWiki?: boolean;
  bodyCache?: BodyCacheEntry;
}

interface Shape {
  asWiki: boolean;
  /** The server may have stopped at the line limit. */
  isCut?: boolean;
  hideTrailer?: boolean;
}

export async function readFileContent(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
  { lineLimit = WHOLE_FILE, wiki = false, hintReader, deferWiki = false, bodyCache }: FileReadOptions = {},
): Promise<FileRead> {
  const isMemory = isMemoryUri(uri);
  const isMarkdown = isMarkdownFile(uri);
  const cached = bodyCache?.read();
  const body = cached ?? (await readText(client, uri, { limit: lineLimit }, options));
  const isCut = lineLimit >= 0 && splitLines(body).length >= lineLimit;
  if (cached === undefined && !isCut && !options?.signal?.aborted) bodyCache?.write(body);

  const shape = (text: string, how: Shape) => shapeText(uri, text, lineLimit, how);
  const readWhole = async () => (isCut ? readText(client, uri, {}, options) : body);
  const readAsWiki = async () => shape(await readWhole(), { asWiki: true });
  if (wiki && isMarkdown && !(deferWiki && isCut)) return readAsWiki();

  const mayBeWiki = isMarkdown && !isMemory;
  const hasTrailer = mayBeWiki && (await readConflictTrailer(body)).blocks.length > 0;

  async function resolveWiki(): Promise<FileRead | undefined> {
    let isTagged = false;
    const readHint = async () => {
      const hint = await hintReader?.();
      isTagged = hint?.tags.includes(COMPILE_TARGET_TAG) === true;
      return hint;
    };
    try {
      if (wiki || (await isWikiFile(client, uri, options, readHint))) {
        const read = await readAsWiki();
        return !deferWiki || wiki || isTagged || read.hasWikiTrailer ? read : undefined;
      }
    } catch (error) {
      if (!isKxClientError(error) || error.statusCode !== 404) throw error;
    }
    // Outside a wiki the blocks are ordinary text, which the quick read has hidden.
    return deferWiki && hasTrailer ? shape(body, { asWiki: false, isCut }) : undefined;
  }

  const isUndecided = mayBeWiki && (hasTrailer || (deferWiki && isCut));
  const decided = isUndecided && !deferWiki ? await resolveWiki() : undefined;
  if (decided) return decided;
  // A memory's trailer can only be recognised at the true end of the file.
  const read = await shape(isMemory ? await readWhole() : body, {
    asWiki: wiki && isMarkdown,
    isCut: isCut && !isMemory,
    hideTrailer: deferWiki && hasTrailer,
  });
  return isUndecided && deferWiki ? { ...read, resolveWiki } : read;
}

async function shapeText(uri: string, stored: string, lineLimit: number, shape: Shape): Promise<FileRead> {
  const { asWiki, isCut = false, hideTrailer } = shape;
  const text = isMemoryUri(uri) ? await stripMemoryFields(stored, trailerFileKind(uri)) : stored;
  const trailer = asWiki || hideTrailer ? await readConflictTrailer(text) : undefined;
  const document = trailer?.document ?? text;
  const lines = lineLimit >= 0 ? splitLines(document) : [];
  const truncated = lineLimit >= 0 && (isCut || lines.length > lineLimit);
  const hasWikiTrailer = trailer !== undefined && trailer.blocks.length > 0;
  return {
    content: truncated ? joinLines(lines.slice(0, lineLimit)) : document,
    truncated,
    wiki: asWiki,
    wikiSource: asWiki ? text : undefined,
    hasWikiTrailer,
    compileOutput: asWiki && !isCut && hasWikiTrailer && trailer.complete,
  };
}
