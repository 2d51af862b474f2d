import { readdir, readFile } from 'node:fs/promises';
import { basename, dirname, join, relative, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { SeedFile } from '../tree/seed-file';
import type { Picture } from './documents/office';
import { type Block, readOutline } from './documents/outline';
import { pdfDocument } from './documents/pdf';
import { slideShow } from './documents/slides';
import { wordDocument } from './documents/word';
import { fillDates } from './relative-dates';

const ROOT = join(dirname(fileURLToPath(import.meta.url)), 'files');
const AREAS: Record<string, string> = {
  agent: 'halvet://agent',
  resources: 'halvet://resources',
  system: 'halvet://system',
  user: 'halvet://~',
};
// All photographs that documents show have this size.
const PHOTO = { width: 1280, height: 800 };

/** Reads everything below `files`: plain files, documents built from markdown, and directory summaries. */
export async function readFileTree(now: Date): Promise<SeedFile[]> {
  const areas = await Promise.all(Object.keys(AREAS).map((area) => readDirectory(join(ROOT, area), now)));
  return areas.flat();
}

async function readDirectory(path: string, now: Date): Promise<SeedFile[]> {
  const entries = await readdir(path, { withFileTypes: true });
  // Checks the listing first, so a missing summary gives undefined instead of a failed read.
  const summaryOf = async (name: string) =>
    entries.some((entry) => entry.name === name)
      ? (await readContent(join(path, name), now)).toString()
      : undefined;
  const directory: SeedFile = {
    uri: `${addressOf(path, now)}/`,
    content: '',
    abstract: await summaryOf('.abstract.md'),
    overview: await summaryOf('.overview.md'),
  };
  // Dot files are left out here, as the summaries are already part of the directory's own entry.
  const below = await Promise.all(
    entries
      .filter((entry) => !entry.name.startsWith('.'))
      .map((entry) =>
        entry.isDirectory()
          ? readDirectory(join(path, entry.name), now)
          : readSeed(join(path, entry.name), now),
      ),
  );
  return [directory, ...below.flat()];
}

async function readSeed(path: string, now: Date): Promise<SeedFile[]> {
  const content = await readContent(path, now);
  // `Crew guide.pdf.md` gives the name `Crew guide` and the format `pdf`, and its address loses
  // the `.md`. A file that doesn't match keeps its content and its full name.
  const [, name, format] = /^(.*)\.(docx|pptx|pdf)\.md$/.exec(basename(path)) ?? [];
  if (!name || !format) return [{ uri: addressOf(path, now), content }];
  const blocks = readOutline(content.toString());
  const document = await drawDocument(format, name, blocks, dirname(path));
  return [{ uri: addressOf(path, now).replace(/\.md$/, ''), content: document }];
}

async function drawDocument(
  format: string,
  name: string,
  blocks: Block[],
  directory: string,
): Promise<Uint8Array> {
  // The PDF is drawn without pictures, so none are read for it.
  if (format === 'pdf') return pdfDocument(name, blocks);
  const paths = blocks.flatMap((block) => (block.kind === 'picture' ? [block.path] : []));
  // Paths are relative to the markdown file. The bare file name is what wordDocument's drawPicture
  // looks for at the end of a block's path.
  const pictures = await Promise.all(
    paths.map(
      async (path): Promise<Picture> => ({
        name: basename(path),
        content: await readFile(join(directory, path)),
        ...PHOTO,
      }),
    ),
  );
  return format === 'docx' ? wordDocument(blocks, pictures, name) : slideShow(blocks, pictures);
}

/** Latin 1 keeps every byte, so pictures and texts in other encodings come through unharmed. */
async function readContent(path: string, now: Date): Promise<Buffer> {
  return Buffer.from(fillDates(await readFile(path, 'latin1'), now), 'latin1');
}

function addressOf(path: string, now: Date): string {
  const [area = '', ...names] = relative(ROOT, path).split(sep);
  // Names can hold placeholders too, so a file can be called after a day relative to `now`.
  return fillDates([AREAS[area], ...names].join('/'), now);
}
