/*
 * Draws the pictures for empty and failed views as inline SVG. `SUBJECTS` holds the shapes under
 * their names, and both the name type and its check at run time are derived from it, so a new
 * picture starts with an entry there. `Illustration` looks up the size, puts a faded grid behind
 * the shapes unless the name goes without one, and places the shapes on top. Small helpers turn
 * path data into elements with a class, which leaves the colours to the stylesheet.
 */
import './illustrations.css';
import { type ReactNode, useId } from 'react';

export type IllustrationName = keyof typeof SUBJECTS;

/**
 * `Object.hasOwn` keeps inherited names out: `toString` is a string but no drawing, so it gives
 * false.
 */
export const isIllustrationName = (value: unknown): value is IllustrationName =>
  typeof value === 'string' && Object.hasOwn(SUBJECTS, value);

interface IllustrationProps {
  name: IllustrationName;
  /**
   * Left out, it depends on the name. A given value wins, which is how the search drawing gets a
   * grid before the first search.
   */
  hasGrid?: boolean;
}

/** An illustration for an empty or failed view. */
export function Illustration({ name, hasGrid = !WITHOUT_GRID.includes(name) }: IllustrationProps) {
  // A name without an entry in `SIZES` gets 258 by 140, the area that the grid covers. The view
  // box repeats the size, so `documents` gets `0 0 68 73` and its paths are drawn at their own
  // scale.
  const { width, height } = SIZES[name] ?? { width: 258, height: 140 };
  return (
    <svg
      className="kx-illustration"
      {...{ width, height }}
      viewBox={`0 0 ${width} ${height}`}
      aria-hidden="true"
    >
      {hasGrid && <Grid />}
      {SUBJECTS[name]}
    </svg>
  );
}

/** Shown before the first search. */
export const SearchStartIllustration = () => <Illustration name="search" hasGrid />;

/** A background grid that fades out towards the edges. */
function Grid() {
  // Each instance needs its own id: a shared definition breaks when the first drawing is hidden.
  const id = useId();
  // The gradient is opaque up to 30% of its radius and clear at its rim. As the fill of the mask,
  // it shows the grid in the middle and hides it towards the edges. The lines stand 20 units
  // apart, from 10 to 130 down and from 9 to 249 across.
  return (
    <g className="kx-illustration__grid" mask={`url(#${id}-mask)`}>
      <radialGradient id={`${id}-fade`}>
        <stop offset="0.3" stopColor="white" />
        <stop offset="1" stopColor="white" stopOpacity="0" />
      </radialGradient>
      <mask id={`${id}-mask`}>
        <rect width="258" height="140" fill={`url(#${id}-fade)`} />
      </mask>
      <path d="M0 10h258M0 30h258M0 50h258M0 70h258M0 90h258M0 110h258M0 130h258M9 0v140M29 0v140M49 0v140M69 0v140M89 0v140M109 0v140M129 0v140M149 0v140M169 0v140M189 0v140M209 0v140M229 0v140M249 0v140" />
    </g>
  );
}

/**
 * Typed as plain strings so that `includes` accepts every name; a list of these three literals
 * would refuse the others.
 */
const WITHOUT_GRID: readonly string[] = ['documents', 'search', 'tray'];

/**
 * `Partial` makes a lookup possibly undefined, so the type checker insists on the default size in
 * `Illustration`.
 */
const SIZES: Partial<Record<string, { width: number; height: number }>> = {
  documents: { width: 68, height: 73 },
  tray: { width: 259, height: 140 },
};

const sheet = (d: string) => <path className="kx-illustration__sheet" d={d} />;
/** The tint is translucent, so an opaque shape below it hides what is behind. */
const plane = (d: string) => (
  <>
    {sheet(d)}
    <path className="kx-illustration__plane" d={d} />
  </>
);
/**
 * Sets no class, so its look comes from the rules for the drawing as a whole.
 */
const line = (d: string) => <path d={d} />;
const accent = (d: string) => <path className="kx-illustration__accent" d={d} />;
const danger = (d: string) => <path className="kx-illustration__danger" d={d} />;

/**
 * Shared by `folder` and `load-failed`, which put different marks on it. It must be defined before
 * `SUBJECTS`, which reads it while the module loads.
 */
const FOLDER: ReactNode = (
  <>
    {sheet('M91 64V42a4 4 0 0 1 4-4h20a4 4 0 0 1 2.8 1.2l5.4 5.6a4 4 0 0 0 2.8 1.2H163a4 4 0 0 1 4 4v14')}
    {plane('M91 58h76v36a4 4 0 0 1-4 4H95a4 4 0 0 1-4-4z')}
  </>
);

/**
 * Shared by `search` and `unavailable`. The folded corner comes second so that it lies on top of
 * the page.
 */
const DOCUMENT: ReactNode = (
  <>
    {sheet('M103 38a4 4 0 0 1 4-4h30l16 16v48a4 4 0 0 1-4 4h-42a4 4 0 0 1-4-4z')}
    {plane('M137 34v12a4 4 0 0 0 4 4h12z')}
  </>
);

/**
 * SVG paints in source order, so the shapes go from back to front: in `search` the lens follows
 * the page and hides the part of it that lies behind, and the handle comes last. The object has no
 * type annotation, because `IllustrationName` needs its literal keys and a record of strings would
 * widen them.
 */
const SUBJECTS = {
  chart: (
    <>
      {line('M88 38v62h82')}
      {plane('M98 100V80h12v20M120 100V66h12v34M142 100V74h12v26')}
      {accent('M98 66l20-14 18 8 26-20')}
    </>
  ),
  clipboard: (
    <>
      {sheet('M103 44a4 4 0 0 1 4-4h44a4 4 0 0 1 4 4v56a4 4 0 0 1-4 4h-44a4 4 0 0 1-4-4z')}
      {plane('M117 37a3 3 0 0 1 3-3h18a3 3 0 0 1 3 3v6a3 3 0 0 1-3 3h-18a3 3 0 0 1-3-3z')}
      {accent('M115 66h28')}
      {line('M115 80h18')}
    </>
  ),
  documents: (
    <>
      {sheet('M22 12a4 4 0 0 1 4-4h26a4 4 0 0 1 4 4v40a4 4 0 0 1-4 4h-4')}
      {plane('M12 22a4 4 0 0 1 4-4h28a4 4 0 0 1 4 4v40a4 4 0 0 1-4 4H16a4 4 0 0 1-4-4z')}
      {line('M20 40h20M20 48h14')}
      {accent('M20 30h12')}
    </>
  ),
  conversation: (
    <>
      {sheet('M92 44a4 4 0 0 1 4-4h46a4 4 0 0 1 4 4v26a4 4 0 0 1-4 4h-30l-10 9v-9h-6a4 4 0 0 1-4-4z')}
      {plane('M166 62a4 4 0 0 0-4-4h-36a4 4 0 0 0-4 4v22a4 4 0 0 0 4 4h22l10 9v-9h4a4 4 0 0 0 4-4z')}
      {line('M102 50h24')}
      {accent('M133 73h22')}
    </>
  ),
  crash: (
    <>
      {sheet('M87 42a4 4 0 0 1 4-4h76a4 4 0 0 1 4 4v56a4 4 0 0 1-4 4H91a4 4 0 0 1-4-4z')}
      {plane('M87 52V42a4 4 0 0 1 4-4h76a4 4 0 0 1 4 4v10z')}
      {line('M94 45h.01M100 45h.01')}
      {danger('M131 52l-8 15 13 7-9 12 5 16')}
    </>
  ),
  folder: (
    <>
      {FOLDER}
      {accent('M119 78h20')}
    </>
  ),
  forbidden: (
    <>
      {line('M113 64V54a16 16 0 0 1 32 0v10')}
      {plane('M101 68a4 4 0 0 1 4-4h48a4 4 0 0 1 4 4v30a4 4 0 0 1-4 4h-48a4 4 0 0 1-4-4z')}
      {danger('M129 78v10')}
    </>
  ),
  'load-failed': (
    <>
      {FOLDER}
      {danger('M122 71l14 14M136 71l-14 14')}
    </>
  ),
  'network-error': (
    <>
      {plane('M79 56a4 4 0 0 1 4-4h24a4 4 0 0 1 4 4v28a4 4 0 0 1-4 4H83a4 4 0 0 1-4-4z')}
      {plane('M147 56a4 4 0 0 1 4-4h24a4 4 0 0 1 4 4v28a4 4 0 0 1-4 4h-24a4 4 0 0 1-4-4z')}
      {line('M87 60h16M155 60h16M111 70h6M141 70h6')}
      {danger('M124 65l10 10M134 65l-10 10')}
    </>
  ),
  people: (
    <>
      {sheet('M143 44a9 9 0 1 1 0 18 9 9 0 0 1 0-18zM125 96a18 18 0 0 1 36 0z')}
      {plane('M115 40a11 11 0 1 1 0 22 11 11 0 0 1 0-22zM93 100a22 22 0 0 1 44 0z')}
      {accent('M162 42h12M168 36v12')}
    </>
  ),
  search: (
    <>
      {DOCUMENT}
      {line('M112 60h20M112 70h12M112 80h8')}
      {plane('M144 66a15 15 0 1 1 0 30 15 15 0 0 1 0-30z')}
      {accent('M155 92l11 11')}
    </>
  ),
  tray: (
    <>
      {sheet('M92 72l11-28a4 4 0 0 1 3.8-2.6h45.4A4 4 0 0 1 156 44l11 28')}
      {plane(
        'M92 72h20a4 4 0 0 1 4 4 6 6 0 0 0 6 6h15a6 6 0 0 0 6-6 4 4 0 0 1 4-4h20v24a4 4 0 0 1-4 4H96a4 4 0 0 1-4-4z',
      )}
      {accent('M119 58h21')}
    </>
  ),
  unavailable: (
    <>
      {DOCUMENT}
      {plane('M112 62h32v24h-32z')}
      {accent('M108 92l40-36')}
    </>
  ),
};
