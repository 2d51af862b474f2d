import { textIn } from '@renderer/language/pick-text';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import type { InterfaceLanguage } from '@shared/preferences';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { lookAt } from '@workspace-ui/server/files';
import { askAboutPlace } from '../flow/replace-question';
import { suggestTarget, type WatchedPlace } from './suggest-target';

/** A server that finds something everywhere would keep the search going. */
const MOST_LOOKS = 100;

/**
 * Returns the suggested directory if nothing stands there. Otherwise the user decides, since it can be a colleague's as
 * well as the one that this folder was synced into before. Returns undefined if the user cancels.
 */
export async function settleTarget(
  client: KxClient,
  place: WatchedPlace,
  rules: readonly FolderSyncRuleView[],
  language: InterfaceLanguage,
): Promise<string | undefined> {
  const suggested = suggestTarget(place, rules);
  const occupied: string[] = [];
  let free = suggested;
  while (await lookAt(client, free)) {
    if (occupied.push(free) === MOST_LOOKS) throw new Error();
    free = suggestTarget(place, rules, occupied);
  }
  if (free === suggested) return suggested;

  const text = textIn(language);
  const decision = await askAboutPlace({
    title: text('服务器上已有此目录', 'The server already has this directory'),
    uris: [suggested],
    choices: [
      { answer: 'sync', label: text('同步到其中', 'Sync into it') },
      { answer: 'number', label: uriDisplayName(free) },
    ],
    cancelLabel: text('取消', 'Cancel'),
  });
  if (decision === 'cancel') return undefined;
  return decision === 'sync' ? suggested : free;
}
