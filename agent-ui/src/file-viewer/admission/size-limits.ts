export const MIB = 1024 * 1024;

/** Over the soft limit the user is asked; over the hard limit the file is not read in full. `false` disables a check. */
export interface FileSizeLimits {
  softBytes?: number | false;
  hardBytes?: number | false;
}

export interface FileSizeOptions extends FileSizeLimits {
  byExtension?: Record<string, FileSizeLimits>;
}

/** Later layers override earlier ones, field by field. Throws if the result makes no sense. */
export function mergeSizeLimits(...layers: (FileSizeLimits | undefined)[]): FileSizeLimits {
  let softBytes: FileSizeLimits['softBytes'];
  let hardBytes: FileSizeLimits['hardBytes'];
  for (const layer of layers) {
    softBytes = layer?.softBytes ?? softBytes;
    hardBytes = layer?.hardBytes ?? hardBytes;
  }
  if (!isValidLimit(softBytes) || !isValidLimit(hardBytes)) {
    throw new RangeError('File size limits must be non-negative safe integers or false.');
  }
  if (typeof softBytes === 'number' && typeof hardBytes === 'number' && softBytes > hardBytes) {
    throw new RangeError('softBytes must not exceed hardBytes; use false to disable a check.');
  }
  return { softBytes, hardBytes };
}

function isValidLimit(limit: number | false | undefined): boolean {
  return limit === undefined || limit === false || (Number.isSafeInteger(limit) && limit >= 0);
}
