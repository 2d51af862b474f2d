import type { CSSProperties } from 'react';

export const indentStyle = (depth: number) =>
  ({ '--kx-ui-file-tree-row-indent': `calc(${depth} * var(--kx-ui-file-tree-indent))` }) as CSSProperties;

/** One element for all of a row's guide lines: its background repeats at each level. */
export function RowGuides({ depth }: { depth: number }) {
  return depth > 0 && <span className="kx-file-tree__guide" aria-hidden="true" />;
}
