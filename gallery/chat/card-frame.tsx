import type { ReactNode } from 'react';

/** Gives a bot card the width of the `width` query parameter, and shows what it submitted. */
export function CardFrame({ output, children }: { output: string; children: ReactNode }) {
  const width = Number(new URLSearchParams(location.search).get('width') ?? 560);
  return (
    <div style={{ width, overflowWrap: 'anywhere' }}>
      {children}
      <output>{output}</output>
    </div>
  );
}
