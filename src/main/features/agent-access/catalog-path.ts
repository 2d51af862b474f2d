/*
 * Sorts paths by platform from their spelling alone, and checks separately whether a path is
 * really there.
 */
import { stat } from 'node:fs/promises';

export function isMacOnlyPath(path: string): boolean {
  return path.startsWith('/Applications/') || path.startsWith('~/Library/');
}

export function isWindowsOnlyPath(path: string): boolean {
  return path.includes('AppData/') || path.endsWith('.exe') || path.endsWith('.cmd');
}

/** Returns false for a path that is specific to another platform. */
export function existsOnPlatform(path: string, platform: NodeJS.Platform): boolean {
  return platform === 'win32' ? !isMacOnlyPath(path) : !isWindowsOnlyPath(path);
}

/**
 * Any failure of `stat` counts as absent, and `~` is not expanded here.
 */
export function exists(path: string): Promise<boolean> {
  return stat(path).then(
    () => true,
    () => false,
  );
}
