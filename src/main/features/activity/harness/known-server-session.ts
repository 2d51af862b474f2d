import type { SessionDetail } from '@shared/sessions';
import { extractKxSessionDirUri } from '../ids/server-session-ids';

/** Returns the server directory that the harness uploads a session to, if its database names one. */
export function extractKnownHollowmereSessionUri(detail: SessionDetail): string | undefined {
  return placesOf(detail)
    .map((place) => extractKxSessionDirUri(place?.kxSessionUri))
    .find(Boolean);
}

export function extractKnownHollowmereSessionId(detail: SessionDetail): string | undefined {
  return placesOf(detail)
    .map((place) => place?.kxSessionId?.trim())
    .find(Boolean);
}

/** Lists the session's known server locations, latest first. */
function placesOf({ summary, turns }: SessionDetail) {
  return [summary.hollowmere, ...turns.map(({ hollowmere }) => hollowmere).reverse()];
}
