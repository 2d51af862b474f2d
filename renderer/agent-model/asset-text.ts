export const formatAssetSize = (bytes: number): string =>
  bytes < 1024 ? `${bytes} B` : `${(bytes / 1024).toFixed(1)} KB`;

/** A text of several lines as one. */
export const collapseWhitespace = (text: string): string => text.replace(/\s+/g, ' ').trim();
