/*
 * Validates the shape of one adapter at run time and throws an error that gives the path of the
 * faulty part. The checks go from the outside in: the object and its name, then its functions and
 * lists, and last whether it can match anything at all. Later messages quote the name, so it is
 * checked before them.
 */
import { isRecord } from '@shared/untyped-input';
import type { ViewerAdapter } from '../viewer-adapter';

const DIMENSIONS = [
  {
    name: 'extensions',
    // The entry is trimmed before it gets here, so ` md` passes while ` .md` does not.
    accepts: (entry: string) => entry !== '' && !entry.startsWith('.'),
    problem: 'expected a non-empty extension without a leading dot',
  },
  { name: 'fileTypes', accepts: (entry: string) => entry !== '', problem: 'expected a non-empty string' },
  {
    name: 'mimeTypes',
    accepts: (entry: string) => entry.includes('/'),
    problem: 'expected a MIME type containing "/"',
  },
] as const;

/** Throws for the first thing that is wrong with the adapter at `position` of the host's list. */
export function checkAdapter(adapter: ViewerAdapter, position: number): void {
  ensure(isRecord(adapter), `[${position}]`, 'expected an object');
  const { name, match, load, validate } = adapter;
  ensure(typeof name === 'string' && name.trim() !== '', `[${position}].name`, 'expected a non-empty string');
  ensure(isRecord(match), `"${name}".match`, 'expected an object');
  ensure(typeof load === 'function', `"${name}".load`, 'expected a function');
  ensure(isOptionalFunction(validate), `"${name}".validate`, 'expected a function');

  for (const dimension of DIMENSIONS) {
    const path = `"${name}".match.${dimension.name}`;
    // A missing dimension counts as an empty list, but a bare string such as `md` is refused.
    const entries = match[dimension.name] ?? [];
    ensure(Array.isArray(entries), path, 'expected an array');
    for (const [index, entry] of entries.entries()) {
      ensure(
        typeof entry === 'string' && dimension.accepts(entry.trim()),
        `${path}[${index}]`,
        dimension.problem,
      );
    }
  }
  ensure(isOptionalFunction(match.sniff), `"${name}".match.sniff`, 'expected a function');
  // An empty list has length 0 and does not count, so `fileTypes: []` without a sniffer is
  // refused.
  const canMatch = match.sniff !== undefined || DIMENSIONS.some((dimension) => match[dimension.name]?.length);
  ensure(canMatch, `"${name}".match`, 'expected at least one non-empty match dimension');
}

function ensure(holds: boolean, path: string, problem: string): void {
  if (!holds) throw new Error(`[FileViewer] Invalid adapter ${path}: ${problem}`);
}

function isOptionalFunction(value: unknown): boolean {
  return value === undefined || typeof value === 'function';
}
