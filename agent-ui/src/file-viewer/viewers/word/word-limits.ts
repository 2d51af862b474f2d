export const wordLimits = {
  zipMaxEntries: 2_048,
  zipMaxEntryBytes: 52_428_800,
  zipMaxTotalBytes: 314_572_800,
  zipMaxCompressionRatio: 200,
  maxImages: 2_000,
  renderTimeoutMs: 30_000,
};

export type WordLimits = typeof wordLimits;
