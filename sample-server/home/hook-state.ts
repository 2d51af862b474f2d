import { type HomeFile, jsonFile } from './home-file';
import type { Session } from './session';

const COMMIT_POLICY = JSON.stringify({ pending_token_threshold: 8000 });

/**
 * Builds the state file that an agent's memory plug-in writes for a session. Some plug-ins name it after the
 * server's session.
 */
export function hookState(session: Session, name = session.id): HomeFile[] {
  if (session.state === 'local') return [];
  const committed = session.state === 'committed';
  const state = {
    capturedSinceCommit: committed ? 0 : 2 * session.turns.length,
    committed,
    commitPolicy: COMMIT_POLICY,
    kxSessionId: session.serverId,
    lastSessionStartAt: session.startedAt.getTime(),
  };
  return [jsonFile(`.quorindale/hook-state/${session.agent}/${name}.json`, state, session.endedAt)];
}
