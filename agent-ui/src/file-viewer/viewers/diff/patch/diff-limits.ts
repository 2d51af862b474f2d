export const DIFF_LIMITS = {
  // A patch that exceeds one of these five is offered as a download.
  physicalLines: 400_000,
  displayLineUnits: 200_000,
  files: 2_000,
  hunks: 50_000,
  bodyLines: 300_000,

  /** The time that one word or character diff may take. */
  timeoutMs: 40,
  /** The number of edits at which a word or character diff gives up. */
  editLength: 500,
  /** Replaced words up to this length are compared character by character. */
  refineUnits: 200,
  /** Long loops yield to the event loop this often. */
  taskBudgetMs: 25,
  intralineLines: 100,
  intralineUnits: 20_000,
  /** The tokenizer cannot be interrupted, so a longer side of a hunk stays uncoloured. */
  highlightUnits: 100_000,
  /** The rows of one page. A version comparison is a single hunk that holds the whole file. */
  initialRows: 12_000,
  searchResults: 1_000,
};

class DiffLimitError extends Error {
  override name = 'DiffLimitError';
  readonly downloadReason = 'oversized';
}

/** Throws a `DiffLimitError` if `amount` is over the limit of that name. */
export function checkLimit(name: keyof typeof DIFF_LIMITS, amount: number): void {
  if (amount > DIFF_LIMITS[name]) throw new DiffLimitError(`The patch exceeds the limit "${name}".`);
}
