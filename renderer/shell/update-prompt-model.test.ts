import { DEFAULT_UPDATER_STATE } from '@renderer/platform/ipc/defaults';
import type { UpdaterState } from '@shared/desktop-kit-types';
import { expect, test } from 'vitest';
import { buildUpdaterPromptModel } from './update-prompt-model';

const prompt = (state: Partial<UpdaterState>, variant: 'rail' | 'sidebar') => {
  const model = buildUpdaterPromptModel({ ...DEFAULT_UPDATER_STATE, ...state }, 'en-US', variant);
  return model && [model.label, model.secondaryLabel, model.progress, model.action];
};

test.each<[Partial<UpdaterState>, 'rail' | 'sidebar', unknown]>([
  [
    { status: 'available', latestVersion: ' vV1.1.0' },
    'sidebar',
    ['v1.1.0 available', 'Download', 0, 'download'],
  ],
  [{ status: 'available', latestVersion: 'v' }, 'sidebar', ['Update available', 'Download', 0, 'download']],
  [{ status: 'downloading', downloadProgress: 37.6 }, 'rail', ['38%', null, 38, null]],
  [{ status: 'downloading', downloadProgress: Number.NaN }, 'sidebar', ['Downloading', '0%', 0, null]],
  [{ status: 'downloading', downloadProgress: 130 }, 'rail', ['100%', null, 100, null]],
  [{ status: 'downloaded' }, 'rail', ['Restart', null, 100, 'install']],
  [{ status: 'error' }, 'rail', null],
])('%j in the %s', (state, variant, expected) => expect(prompt(state, variant)).toEqual(expected));
