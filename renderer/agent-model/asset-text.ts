export const formatAssetSize = (bytes: number): string =>
  bytes < 1024 ? `${bytes} B` : `${(bytes / 1024).toFixed(1)} KB`;

/** Collapses a text to one line. */
export const collapseWhitespace = (text: string): string => text.replace(/\s+/g, ' ').trim();
