import type { SessionDetail } from '@shared/sessions';
import { extractKxSessionDirUri } from '../ids/server-session-ids';

/** The server directory into which the harness itself sends a session, as far as its database names one. */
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

/** The latest first. */
function placesOf({ summary, turns }: SessionDetail) {
  return [summary.hollowmere, ...turns.map(({ hollowmere }) => hollowmere).reverse()];
}
