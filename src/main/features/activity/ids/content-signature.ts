import { createHash } from 'node:crypto';
import type { SessionDetail } from '@shared/sessions';

/** Changes when a turn comes or goes, or when the length of a text or a turn's time does. */
export function computeSessionContentSignature({ turns }: Pick<SessionDetail, 'turns'>): string {
  const hash = createHash('sha1').update(String(turns.length));
  for (const turn of turns) {
    const lengths = `${turn.userPrompt.length}:${turn.assistantReply.length}`;
    hash.update(`|${turn.turnIndex}:${lengths}:${turn.completedAt ?? turn.startedAt ?? ''}`);
  }
  return hash.digest('hex').slice(0, 16);
}
