import { mkdir, readFile, readlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { PAGE_HOST } from '@bridge/wire';
import { OWNER_ONLY } from '@desktop-kit/system/json-file';
import { fieldsOf, isRecord } from '@shared/untyped-input';

interface SavedPlacement {
  left: number;
  top: number;
  right: number;
  bottom: number;
  maximized: boolean;
}

interface Preferences {
  browser?: { app_window_placement?: Record<string, unknown> };
  [key: string]: unknown;
}

export interface WindowSize {
  width: number;
  height: number;
}

// Limits the wait, since a stale lock may name an unrelated process that reused the id.
const LAST_BROWSER_LIMIT_MS = 2000;

// The browser must not offer to save passwords, and one click may download several files.
const OUR_PREFERENCES = {
  // Otherwise each download opens a bubble over the page's toolbar.
  download_bubble: { partial_view_enabled: false },
  credentials_enable_service: false,
  // Translation would send the page's content to an outside service.
  translate: { enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  profile: {
    password_manager_enabled: false,
    default_content_setting_values: { automatic_downloads: 1 },
  },
};

/**
 * Writes our preferences into the browser profile. Returns the arguments that restore the window's last
 * position, which the browser saves but fails to restore for a host name with a dot.
 */
export async function prepareProfile(folder: string, path: string, size: WindowSize): Promise<string[]> {
  await lastBrowserGone(folder);
  const file = join(folder, 'Default', 'Preferences');
  const preferences = await readPreferences(file);
  const wanted = merge(preferences, OUR_PREFERENCES);
  if (!isDeepStrictEqual(wanted, preferences)) {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, JSON.stringify(wanted), { mode: OWNER_ONLY });
  }
  const placement = savedPlacement(preferences, path);
  if (!placement) return [`--window-size=${size.width},${size.height}`];
  const { left, top, right, bottom, maximized } = placement;
  // This flag has no effect when combined with a position or size.
  if (maximized) return ['--start-maximized'];
  return [`--window-position=${left},${top}`, `--window-size=${right - left},${bottom - top}`];
}

/**
 * Waits for the browser of a killed main process to exit. Otherwise a new one would hand its window to it and
 * quit.
 */
async function lastBrowserGone(folder: string): Promise<void> {
  const lock = await readlink(join(folder, 'SingletonLock')).catch(() => '');
  const id = Number(lock.split('-').at(-1));
  for (
    const deadline = performance.now() + LAST_BROWSER_LIMIT_MS;
    id && isRunning(id) && performance.now() < deadline;
  ) {
    await setTimeout(20);
  }
}

function isRunning(processId: number): boolean {
  try {
    return process.kill(processId, 0);
  } catch {
    return false;
  }
}

async function readPreferences(file: string): Promise<Preferences> {
  try {
    return JSON.parse(await readFile(file, 'utf8')) ?? {};
  } catch {
    return {};
  }
}

/** Sets the given fields at every depth, and keeps all others. */
function merge(current: unknown, changes: Record<string, unknown>): Record<string, unknown> {
  const merged = { ...fieldsOf(current) };
  for (const [name, value] of Object.entries(changes)) {
    merged[name] = isRecord(value) ? merge(merged[name], value) : value;
  }
  return merged;
}

function savedPlacement(preferences: Preferences, path: string): SavedPlacement | undefined {
  let value: unknown = preferences.browser?.app_window_placement;
  for (const key of `${PAGE_HOST}_${path}`.split('.')) value = (value as Record<string, unknown>)?.[key];
  return value as SavedPlacement | undefined;
}
