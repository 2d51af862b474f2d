import type { SessionDetail } from '@shared/sessions';
import type { CommitDiffEntry } from '../server/commit-diff';
import { archiveNameIn } from './commit-state';

/** Adds the latest commit's memory changes to a session. */
export function withCommitDiff(detail: SessionDetail, diff: CommitDiffEntry): SessionDetail {
  const { summary, turns } = detail;
  const latest = turns.at(-1)!;
  const { commit } = latest;
  const changes = diff.changes.length > 0 ? diff.changes : commit.changes;
  const experience = diff.experience ?? commit.experience;
  return {
    ...detail,
    summary: {
      ...summary,
      addedCount: changes.filter(({ op }) => op === 'add').length,
      updatedCount: changes.filter(({ op }) => op === 'update').length,
      hasExperience: experience !== null,
    },
    turns: turns.with(-1, {
      ...latest,
      commit: {
        ...commit,
        archiveName: commit.archiveName ?? archiveNameIn(diff.archiveUri),
        archiveUri: diff.archiveUri ?? commit.archiveUri,
        changes,
        experience,
        memoryCategories: diff.changes.length > 0 ? diff.memoryCategories : commit.memoryCategories,
        memoryDiffUri: diff.memoryDiffUri ?? commit.memoryDiffUri,
        remoteSessionId: diff.remoteSessionId ?? commit.remoteSessionId,
      },
    }),
  };
}
