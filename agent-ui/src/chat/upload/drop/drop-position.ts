import type { DropTarget } from '../list/sorting';

/** Half the width of the zone in the middle of an item in which a drop replaces it. */
const REPLACE_WIDTH = 5;

export function isExternalFileDrag({ types }: Pick<DataTransfer, 'types'>): boolean {
  if (types.includes('application/x-qelt-media-tag')) return false;
  return ['Files', 'text/uri-list', 'text/html', 'text/plain'].some((type) => types.includes(type));
}

/** Returns the files of a drop. An image dragged from a web page brings a link and an empty file, which is left out. */
export function droppedFiles(data: DataTransfer): File[] {
  const files = [...data.files];
  const hasLinks =
    /^\s*[^#\s]/m.test(data.getData('text/uri-list')) || /https?:\/\//.test(data.getData('text/plain'));
  return hasLinks && files.every(({ size }) => size === 0) ? [] : files;
}

/** Finds where a drop at `x` lands in a row of items, given as their uids and horizontal centres. */
export function dropTargetAt(
  x: number,
  items: { uid: string; centre: number }[],
  mayReplace: (uid: string) => boolean,
): DropTarget | undefined {
  const [nearest] = items.toSorted((a, b) => Math.abs(a.centre - x) - Math.abs(b.centre - x));
  if (!nearest) return undefined;
  const { uid, centre } = nearest;
  if (Math.abs(centre - x) <= REPLACE_WIDTH && mayReplace(uid)) return { uid, position: 'over' };
  return { uid, position: x > centre ? 'after' : 'before' };
}
