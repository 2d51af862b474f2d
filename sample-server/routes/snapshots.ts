/*
 * Shows the history of files in the manner of Git and restores earlier versions. Reads go from an
 * address through a permission check to the shared history, and commits are reshaped for the
 * client on the way out. A restore never rewrites history: it writes the old content as a new
 * version, provided the client knew the latest one, and then starts a task for reindexing.
 */
import { createTwoFilesPatch } from 'diff';
import { file, ok } from '../http/answer';
import { bodyFields, queryNumber, required } from '../http/call';
import { missing, Refusal } from '../http/refusal';
import { get, post } from '../http/route';
import type { State } from '../state/state';
import { nameOf } from '../tree/address';
import type { Commit, FileVersion } from '../tree/history';
import { uriOf } from './files';
import type { RestCall, RestRoute } from './rest-call';

export function snapshotRoutes({ tree: { history }, tasks }: State): RestRoute[] {
  /** Returns the file at a commit, distinguishing a deleted file from one that never existed. */
  const contentAt = (uri: string, commitId: string): Required<FileVersion> => {
    // The history gives undefined for a file it does not know at that commit, and a version
    // without content for a deleted one. An empty file still has a content object, which is
    // truthy, so it is returned normally.
    const version = history.at(uri, commitId);
    if (version?.content) return { commit: version.commit, content: version.content };
    throw missing(uri, {
      type: 'git_blob',
      resource: uri,
      reason: 'path_not_found',
      deleted_file: version !== undefined,
    });
  };

  return [
    get('/api/v1/snapshot/versions', (call) => {
      const uri = uriOf(call);
      call.files.allow('read', uri);
      const before = call.query.get('before_snapshot');
      const newestFirst = history.versions(uri).toReversed();
      if (newestFirst.length === 0) throw missing(`The history of ${uri}`);
      // The cursor is the last commit already shown, and the page starts just after it. With 250
      // versions and a limit of 100, the first page covers indexes 0 to 99 and hands out the
      // commit at 99; the next call finds 99 and starts at 100. An unknown cursor gives -1 + 1 =
      // 0, the first page.
      const start = before ? newestFirst.findIndex(({ commit }) => commit.id === before) + 1 : 0;
      const versions = newestFirst.slice(start, start + queryNumber(call.query, 'limit', 100));
      const more = start + versions.length < newestFirst.length;
      return ok({
        uri,
        versions: versions.map(({ commit }) => shown(commit)),
        next_before_snapshot: more ? versions.at(-1)!.commit.id : null,
      });
    }),
    get('/api/v1/snapshot/log', ({ files, query }) => {
      const branch = query.get('branch');
      const paths = query.getAll('paths').map((uri) => files.locate(uri));
      // Every path is checked before the log is read, so one forbidden path refuses the whole
      // call.
      for (const path of paths) files.allow('read', path);
      const commits = history.log(paths, branch ? history.find(branch)?.number : undefined);
      return ok(commits.slice(0, queryNumber(query, 'limit', 500)).map(shown));
    }),
    get('/api/v1/snapshot/show', (call) => {
      const uri = pathOf(call);
      const { commit, content } = contentAt(uri, required(call.query.get('target_ref'), 'target_ref'));
      return file(content, nameOf(uri), { 'x-snapshot-time-seconds': commit.seconds });
    }),
    get('/api/v1/snapshot/diff', (call) => {
      const uri = pathOf(call);
      const from_commit = required(call.query.get('from'), 'from');
      const to_commit = required(call.query.get('to'), 'to');
      const before = history.at(uri, from_commit)?.content;
      const after = history.at(uri, to_commit)?.content;
      // One absent side is a valid answer: only an old content means deleted, only a new one means
      // added. Two contents count as modified even if they are equal, and the diff is then empty.
      if (!before && !after) throw missing(uri);
      return ok({
        path: call.query.get('path'),
        from_commit,
        to_commit,
        diff_text: unifiedDiff(nameOf(uri), before, after),
        change_type: !after ? 'deleted' : before ? 'modified' : 'added',
      });
    }),
    post('/api/v1/snapshot/restore', (call) => {
      const { files, user } = call;
      const body = bodyFields(call);
      const path = required(body.path, 'path');
      const uri = files.locate(path);
      files.allow('write', uri);
      const head = history.latest(uri);
      if (!head) throw missing(`The history of ${uri}`);
      // The client names the version it believes to be the latest. If someone has written in
      // between, the restore is refused, so that it does not cover a change the client has not
      // seen.
      if (head.commit.id !== body.current_commit_id) {
        throw new Refusal(
          409,
          'CONFLICT',
          `${uri} has changed since: its latest version is ${head.commit.id}`,
        );
      }
      const commitId = required(body.restore_commit_id, 'restore_commit_id');
      // Throws if the file was deleted or unknown at that commit, so a restore cannot bring back a
      // deletion.
      const { content } = contentAt(uri, commitId);
      // Equal bytes need no new version and no reindexing. If the latest version is a deletion it
      // has no content, so the comparison is skipped and the file is written again.
      if (head.content && Buffer.from(head.content).equals(content)) {
        return ok({ result: 'noop', snapshot_id: head.commit.id, uri: path });
      }
      files.write(uri, content, `restore ${uri} to ${commitId}`);
      const work = () => ({ uri, reindexed_items: 1 });
      tasks.start({ owner: user, type: 'snapshot_restore_reindex', resource: uri, work });
      // The latest version is read again because the write above has added one; head still refers
      // to the version before it.
      return ok({ result: 'restored', snapshot_id: history.latest(uri)!.commit.id, uri: path });
    }),
  ];
}

/**
 * Resolves the address and checks the right to read it in one step, so show and diff cannot use a
 * path that was not checked.
 */
function pathOf({ files, query }: RestCall): string {
  const uri = files.locate(required(query.get('path'), 'path'));
  files.allow('read', uri);
  return uri;
}

/**
 * The history knows one author and at most one parent, while the client expects Git's shape. The
 * author therefore also serves as committer, and the first commit gets an empty list of parents.
 */
function shown({ id, parent, message, author, seconds }: Commit) {
  const person = {
    name: author,
    email: `${author}@quorindale.example`,
    time_seconds: seconds,
    tz_offset_seconds: 0,
  };
  return { oid: id, parents: parent ? [parent] : [], message, author: person, committer: person };
}

function unifiedDiff(name: string, before?: Uint8Array, after?: Uint8Array): string {
  // An absent side is compared as empty text.
  const [old, now] = [before, after].map((content) => Buffer.from(content ?? []).toString('utf8')) as [
    string,
    string,
  ];
  // Without this, equal texts would still yield a patch header. An added empty file ends here too.
  if (old === now) return '';
  const patch = createTwoFilesPatch(
    before ? `a/${name}` : '/dev/null',
    after ? `b/${name}` : '/dev/null',
    old,
    now,
  );
  // The library puts a separator line ahead of the file names; the cut makes the text begin at the
  // "--- " line.
  return patch.slice(patch.indexOf('--- '));
}
