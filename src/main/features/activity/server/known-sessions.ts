import { RefusedReadError } from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import { ExpiringCache } from '@main/shared/expiring-cache';
import { Injectable } from '@nestjs/common';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { extractArchiveOrderKey } from './archives';
import { fetchCommitEnd, fetchServerSessions, type LostCommit, type ServerSessions } from './server-sessions';

/** A server's sessions, as far as they are known. */
export interface ServerView {
  /** The last complete listing, or undefined if there has been none. */
  listing?: ServerSessions;
  /** Why the server can't list its sessions now. */
  failure?: string;
}

interface OwnCommit {
  sessionId: string;
  archive: number;
  at: number;
  /** How it ended. Only looked up if the server's list can't tell. */
  end?: LostCommit | 'extracted';
}

const LISTING_TTL_MS = 60_000;
const CONCURRENT_LOOKS = 8;

/** Lists the sessions of each target, at most once a minute unless asked to. */
@Injectable()
export class KnownSessions {
  readonly #views = new ExpiringCache<ServerView>();
  /** Shown for as long as a server can't be asked. */
  readonly #latest = new Map<string, { listing: ServerSessions; begun: number }>();
  /** All since the start. A listing under way may not contain the latest yet. */
  readonly #ownCommits = new Map<string, OwnCommit[]>();

  /** After a failure the view has the previous listing. */
  view(server: TargetServer): Promise<ServerView> {
    const { targetKey } = server;
    return this.#views.find(targetKey, async () => {
      try {
        const listing = await this.#list(server);
        return { value: { listing }, lifetimeMs: LISTING_TTL_MS };
      } catch (error) {
        if (!(error instanceof RefusedReadError)) throw error;
        return { value: { ...this.latest(targetKey), failure: error.message }, lifetimeMs: 0 };
      }
    });
  }

  /** Returns what an earlier request has found. */
  latest(targetKey: string): ServerView {
    return { listing: this.#latest.get(targetKey)?.listing };
  }

  recordCommit(targetKey: string, sessionId: string, archiveUri: string | undefined): void {
    const archive = extractArchiveOrderKey(archiveUri ?? '');
    const commit = { sessionId, archive, at: performance.now() };
    const commits = this.#ownCommits.get(targetKey) ?? [];
    commits.push(commit);
    this.#ownCommits.set(targetKey, commits);
    const { listing } = this.latest(targetKey);
    if (listing) addCommit(listing, commit);
  }

  /** Makes the next view ask the server. */
  clear(): void {
    this.#views.clear();
  }

  async #list(server: TargetServer): Promise<ServerSessions> {
    const { targetKey } = server;
    const begun = performance.now();
    const listing = await fetchServerSessions(server);
    const ownCommits = () => this.#ownCommits.get(targetKey) ?? [];
    if (listing.lacksLostCommits) await addUnlistedCommits(server, listing, ownCommits());
    const latest = this.#latest.get(targetKey);
    if (latest && latest.begun > begun) return latest.listing;
    for (const commit of ownCommits()) if (commit.at >= begun) addCommit(listing, commit);
    this.#latest.set(targetKey, { listing, begun });
    return listing;
  }
}

/** After hundreds of failures the server lists only the latest, so it is asked about our other commits. */
async function addUnlistedCommits(
  server: TargetServer,
  { lostCommits }: ServerSessions,
  own: readonly OwnCommit[],
): Promise<void> {
  const latest = new Map(own.map((commit) => [commit.sessionId, commit]));
  const unlisted = [...latest.values()].filter(({ sessionId }) => !lostCommits.has(sessionId));
  await forEachConcurrently(unlisted, CONCURRENT_LOOKS, async (commit) => {
    commit.end ??= await fetchCommitEnd(server, commit.sessionId);
    if (typeof commit.end === 'object') lostCommits.set(commit.sessionId, [commit.end]);
  });
}

function addCommit({ sessions, clockLead = 0 }: ServerSessions, { sessionId, archive }: OwnCommit): void {
  const session = sessions.get(sessionId);
  sessions.set(sessionId, {
    ...session,
    commitCount: Math.max(archive, session?.commitCount ?? 0, 1),
    messageCount: 0,
    updatedAt: Date.now() + clockLead,
  });
}
