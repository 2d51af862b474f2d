import { gunzipSync } from 'node:zlib';
import { unzipSync } from 'fflate';
import { invalid } from '../http/refusal';

type Entries = Record<string, Uint8Array>;

const TAR_BLOCK = 512;

/** Unpacks a ZIP, tar or tar.gz archive into files by path. A directory's path ends in "/". */
export function unpack(archive: Uint8Array): Entries {
  try {
    const entries = read(archive);
    if (Object.keys(entries).length > 0) return entries;
  } catch {
    // Damaged, or no archive at all.
  }
  throw invalid('The file is not a complete archive');
}

function read(archive: Uint8Array): Entries {
  const start = Buffer.from(archive.subarray(0, 2)).toString('latin1');
  if (start === 'PK') return unzipSync(archive);
  return readTar(start === '\x1f\x8b' ? gunzipSync(archive) : Buffer.from(archive));
}

function readTar(archive: Buffer): Entries {
  const entries: Entries = {};
  for (let at = 0; archive[at]; ) {
    const field = (from: number, length: number) =>
      archive.toString('utf8', at + from, at + from + length).replace(/\0[\s\S]*$/, '');
    const size = Number.parseInt(field(124, 12), 8);
    const type = field(156, 1);
    const path = [field(345, 155), field(0, 100)].filter(Boolean).join('/');
    const content = at + TAR_BLOCK;
    // Other types describe the entry that follows.
    if (type === '' || type === '0' || type === '5')
      entries[path] = archive.subarray(content, content + size);
    at = content + Math.ceil(size / TAR_BLOCK) * TAR_BLOCK;
  }
  return entries;
}
