import { type HeldState, isPending, isUnchecked } from '@shared/held-state';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { SessionSummary } from '@shared/sessions';

/** Whether a batch sends a session. The daemon of the managed harness archives its own sessions. */
export const isPendingSession = ({ agentId, committed, held }: SessionSummary): boolean =>
  agentId !== 'hollowmere' && (held ? isPending(held) : !committed);

/** Whether the server has a session, and not only according to a plug-in. */
export const isSyncedSession = ({ committed, held }: SessionSummary): boolean =>
  committed && !isUnchecked(held);

export const isPendingFile = ({ held, isTooLarge, syncUpToDate }: LocalMemoryItem): boolean =>
  !isTooLarge && (held ? isPending(held) : !syncUpToDate);

/** A text from elsewhere is only replaced on request, and an unknown one not at all. */
export const isPendingSkill = ({
  held,
  isTooLarge,
  remoteSynced,
  remoteDifference,
}: LocalSkillItem): boolean => !isTooLarge && !remoteSynced && !held && remoteDifference !== 'other-text';

/** Returns why the server can't say what it holds of some items, or undefined if it has said so of all. */
export function unknownReason(items: readonly { held?: HeldState }[]): string | undefined {
  for (const { held } of items) if (held?.state === 'unknown') return held.reason;
  return undefined;
}
