import './result-skeleton.css';
import type { SkeletonKind } from '../command-list-entry';

/** Rows of lines, as widths in per cent. */
const SHAPES: Record<SkeletonKind, readonly (readonly number[])[]> = {
  search: [[100], [56], [8, 72], [44], [8, 72], [44], [8, 72], [44]],
  tree: [[68], [52], [68], [52]],
  status: [
    [28, 46],
    [28, 46],
    [28, 46],
  ],
  resource: [[38], [100], [92], [76]],
  write: [[64], [42]],
  generic: [[100], [64]],
};

/** The rough shape of a result that is still on its way. */
export function ResultSkeleton({ kind = 'generic' }: { kind?: SkeletonKind }) {
  return (
    <div className="kx-command-console__skeleton" aria-hidden>
      {SHAPES[kind].map((widths, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are constant
        <div key={row} className="kx-command-console__skeleton-row">
          {widths.map((width) => (
            <span key={width} className="kx-command-console__skeleton-line" style={{ width: `${width}%` }} />
          ))}
        </div>
      ))}
    </div>
  );
}
