import { memo, type ReactNode } from 'react';

/** The number of top-level nodes in a slice. Every second one is the white space between two blocks. */
const SLICE_LENGTH = 64;

/**
 * Wraps the blocks of a long document in slices, which React and the browser can skip as a whole.
 * The first blocks stay unwrapped, so a short document has no slices at all.
 */
export function inSlices(blocks: ReactNode[], className: string): ReactNode[] {
  const children = blocks.slice(0, SLICE_LENGTH);
  for (let start = SLICE_LENGTH; start < blocks.length; start += SLICE_LENGTH) {
    children.push(
      <Slice
        key={`slice-${start}`}
        className={className}
        blocks={blocks.slice(start, start + SLICE_LENGTH)}
      />,
    );
  }
  return children;
}

const Slice = memo(
  function Slice({ className, blocks }: { className: string; blocks: ReactNode[] }) {
    return <div className={className}>{blocks}</div>;
  },
  (before, after) =>
    before.className === after.className &&
    before.blocks.length === after.blocks.length &&
    before.blocks.every((block, index) => block === after.blocks[index]),
);
