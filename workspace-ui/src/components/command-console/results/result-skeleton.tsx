import './result-skeleton.css';
import type { ReactNode } from 'react';
import type { SkeletonKind } from '../command-list-entry';

/** The rough shape of a result that is still on its way. */
export function ResultSkeleton({ kind = 'generic' }: { kind?: SkeletonKind }) {
  return (
    <div className="kx-command-console__skeleton" aria-hidden>
      {/* A host's command may name a kind that isn't here. */}
      {SHAPES[kind] ?? SHAPES.generic}
    </div>
  );
}

/** A group of grey lines, with their widths in per cent. */
function Lines({ part, widths }: { part: 'summary' | 'row' | 'block' | 'lines'; widths: readonly number[] }) {
  return (
    <div className={`kx-command-console__skeleton-${part}`}>
      {widths.map((width) => (
        <span key={width} className="kx-command-console__skeleton-line" style={{ width: `${width}%` }} />
      ))}
    </div>
  );
}

const SHAPES: Record<SkeletonKind, ReactNode> = {
  search: (
    <>
      <Lines part="summary" widths={[100, 56]} />
      {[1, 2, 3].map((item) => (
        <div key={item} className="kx-command-console__skeleton-item">
          <span className="kx-command-console__skeleton-icon" />
          <Lines part="lines" widths={[72, 44]} />
        </div>
      ))}
    </>
  ),
  tree: [1, 2, 3, 4].map((row) => <Lines key={row} part="row" widths={[row % 2 ? 68 : 52]} />),
  status: [1, 2, 3].map((row) => <Lines key={row} part="row" widths={[28, 46]} />),
  resource: (
    <>
      <Lines part="row" widths={[38]} />
      <Lines part="block" widths={[100, 92, 76]} />
    </>
  ),
  write: [64, 42].map((width) => <Lines key={width} part="row" widths={[width]} />),
  generic: <Lines part="summary" widths={[100, 64]} />,
};
