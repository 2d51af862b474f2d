/*
 * Reads, writes and reindexes the content of files, and serves the summaries of directories.
 * Addresses from the query or body are resolved by files.locate before use. A write changes the
 * text first, then the node's tags and access list, and starts a reindex task only if conflict
 * resolution was requested. The separate reindex route starts the same kind of task and returns
 * its ID without waiting.
 */
import { booleanField, textField, textListField } from '@shared/untyped-input';
import { file, ok } from '../http/answer';
import { bodyFields, queryNumber, required } from '../http/call';
import { invalid, taken } from '../http/refusal';
import { get, post } from '../http/route';
import type { State } from '../state/state';
import { nameOf } from '../tree/address';
import { settleConflicts } from '../tree/server-parts';
import { isDirectory } from '../tree/tree';
import { changedTags } from '../tree/user-files';
import { readAcl } from './access';
import { uriOf } from './files';
import type { RestCall, RestRoute } from './rest-call';

export function contentRoutes({ tree, rights, tasks }: State): RestRoute[] {
  const reindex = (owner: string, address: string) =>
    tasks.start({
      owner,
      type: 'admin_reindex',
      resource: address,
      // The items are counted when the task runs, not when it is created. A directory counts the
      // addresses that tree.walk yields, and a file counts as 1.
      work: () => ({
        uri: address,
        reindexed_items: isDirectory(tree.node(address)) ? [...tree.walk(address)].length : 1,
      }),
    });

  return [
    get('/api/v1/content/read', (call) => {
      const { query, files } = call;
      return ok(files.text(uriOf(call), queryNumber(query, 'offset', 0), queryNumber(query, 'limit', -1)));
    }),
    get('/api/v1/content/abstract', (call) => {
      const uri = directoryOf(call);
      // The operator is || because an empty abstract must also give the placeholder.
      return ok(call.files.abstract(uri) || `# ${uri} [Directory abstract is not ready]`);
    }),
    get('/api/v1/content/overview', (call) => {
      const uri = directoryOf(call);
      return ok(call.files.overview(uri) || `# ${uri}\n\n[Directory overview is not ready]`);
    }),
    get('/api/v1/content/download', (call) => {
      const uri = uriOf(call);
      return file(call.files.bytes(uri), nameOf(uri));
    }),
    post('/api/v1/content/write', async (call) => {
      const { files, user } = call;
      const body = bodyFields(call);
      const uri = files.locate(required(body.uri, 'uri'));
      const content = textField(body, 'content');
      // Only absent content is refused. An empty string passes, so a file can be emptied.
      if (content === undefined) throw invalid('"content" is missing');
      const mode = textField(body, 'mode') ?? 'replace';
      const settle = booleanField(body, 'resolve_conflicts') === true;

      // Appending "c" to a file with "ab" writes "abc", and a file that does not exist starts from
      // an empty text. Create refuses an existing address. A mode other than append or create,
      // including an unknown one, replaces the text.
      if (mode === 'append') files.write(uri, (tree.find(uri) ? files.text(uri) : '') + content);
      else if (mode !== 'create') {
        // The callback gets the text that is about to be stored. Conflicts are settled with the
        // current time in whole seconds; without that option the text stays as it is.
        files.replaceText(uri, content, (text) =>
          settle ? settleConflicts(text, Math.floor(Date.now() / 1000)) : text,
        );
      } else if (tree.find(uri)) throw taken(uri);
      else files.write(uri, content);

      // Fetched after the write, because a new file has no node before it.
      const node = tree.node(uri);
      node.tags = changedTags(node.tags, textListField(body, 'tags'), textField(body, 'tag_mode'));
      if (body.acl) rights.lists.set(uri, readAcl(body.acl));

      // Only wiki readers care about a pending index, so other writes report it as completed.
      if (!settle) return ok({ semantic_status: 'completed', vector_status: 'completed' });
      const task = reindex(user, uri);
      // With wait, the answer is held until the task finishes, which is why the status below can
      // say completed. The call's signal is passed along to the waiting.
      if (booleanField(body, 'wait')) await tasks.finished(task, call.signal);
      const status = booleanField(body, 'wait') ? 'completed' : 'queued';
      return ok({ semantic_status: status, vector_status: status, task_id: task.task_id });
    }),
    post('/api/v1/content/reindex', (call) => {
      const uri = call.files.locate(required(bodyFields(call).uri, 'uri'));
      tree.node(uri);
      return ok({ task_id: reindex(call.user, uri).task_id });
    }),
  ];
}

function directoryOf(call: RestCall): string {
  const uri = uriOf(call);
  // Comes before the lookup, so a refusal thrown here tells the caller nothing about whether the
  // node exists or is a directory.
  call.files.allow('read', uri);
  if (!isDirectory(call.files.tree.node(uri))) throw invalid(`${uri} is no directory`);
  return uri;
}
