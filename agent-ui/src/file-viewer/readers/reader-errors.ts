/** A failure that ends a preview with the download view instead of the error view. */
export class DownloadFallbackError extends Error {
  readonly downloadReason: string;
  readonly downloadDescription: string | undefined;

  constructor(message: string, downloadReason: string, downloadDescription?: string) {
    super(message);
    this.downloadReason = downloadReason;
    this.downloadDescription = downloadDescription;
  }
}

const READ_LIMIT_TEXTS = {
  'size-limit': {
    message: 'Resource exceeds the preview read limit.',
    description: 'This file exceeds the safe preview read limit. Download the original file.',
  },
  'stream-unavailable': {
    message: 'Bounded resource reading is unavailable.',
    description: 'This browser cannot safely read this file for preview. Download the original file.',
  },
};

export class ResourceReadLimitError extends DownloadFallbackError {
  override readonly name = 'ResourceReadLimitError';
  readonly code: keyof typeof READ_LIMIT_TEXTS;

  constructor(code: keyof typeof READ_LIMIT_TEXTS = 'size-limit') {
    super(READ_LIMIT_TEXTS[code].message, 'oversized', READ_LIMIT_TEXTS[code].description);
    this.code = code;
  }
}

export class ResourceNetworkError extends Error {
  override readonly name = 'ResourceNetworkError';
}

/** Throws if `size` is over the read limit that the size policy armed. */
export function assertWithinReadLimit(size: number | undefined, readLimit: number | false): void {
  if (readLimit !== false && size !== undefined && size > readLimit) {
    throw new DownloadFallbackError('File exceeds the configured preview size limit.', 'oversized');
  }
}

/** Reads the download reason of any failure that carries one, whatever its class. */
export function downloadFallbackOf(failure: unknown): { reason: string; description?: string } | undefined {
  const { downloadReason, downloadDescription } = (failure ?? {}) as Record<string, unknown>;
  if (typeof downloadReason !== 'string' || !downloadReason) return undefined;
  const description =
    typeof downloadDescription === 'string' ? downloadDescription.slice(0, 1000) : undefined;
  return { reason: downloadReason, description };
}
