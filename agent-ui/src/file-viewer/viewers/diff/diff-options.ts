export type DiffLayout = 'unified' | 'split';

export interface DiffOptions {
  defaultViewMode: DiffLayout;
  /** How changes inside a changed line are marked. */
  intraline: 'word' | 'character' | false;
}
