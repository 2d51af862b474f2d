/*
 * Lists, inspects, creates, deletes, moves and copies nodes of the file tree. URIs from the query
 * or body are resolved by files.locate before the tree is touched. Both listing routes gather
 * addresses first and leave it to page to build entries for the requested range. A deletion runs
 * at once if the caller waits, and otherwise in a background task whose ID is returned.
 */
import { isRecord } from '@shared/untyped-input';
import { type Answer, ok } from '../http/answer';
import { bodyFields, queryNumber, required } from '../http/call';
import { invalid, taken } from '../http/refusal';
import { del, get, post } from '../http/route';
import type { State } from '../state/state';
import { memoryFields } from '../tree/server-parts';
import { isDirectory, type Tree } from '../tree/tree';
import { type Entry, tagsOf, writeSummaries } from '../tree/user-files';
import { readAcl } from './access';
import type { RestCall, RestRoute } from './rest-call';

const ABSTRACT_LENGTH = 256;

export function fileRoutes({ tree, rights, tasks }: State): RestRoute[] {
  return [
    get('/api/v1/fs/ls', (call) => {
      const levels = call.query.get('recursive') === 'true' ? Number.POSITIVE_INFINITY : 1;
      const listed = listing(call, levels);
      // Sorting by time has to collect the whole listing first. The unsorted listing is passed on
      // as it is, so page can stop reading it early.
      return page(call.query.get('sort_by') === 'mtime' ? byTime(tree, listed, call.query) : listed, call);
    }),
    get('/api/v1/fs/tree', (call) => {
      const answer = listing(call, queryNumber(call.query, 'level_limit', 3));
      // The third argument makes page add to each entry its path relative to this directory.
      return page(answer, call, uriOf(call));
    }),
    get('/api/v1/fs/stat', (call) => ok(call.files.entry(uriOf(call), { tags: true }))),
    get('/api/v1/fs/attrs', (call) => {
      const uri = uriOf(call);
      const node = tree.node(uri);
      // Links are read from a file's text, so a directory has none. Without links, the memory
      // attribute is left out altogether.
      const links = isDirectory(node) ? [] : memoryLinks(call);
      return ok({ uri, attrs: { tags: tagsOf(node), ...(links.length > 0 && { memory: { links } }) } });
    }),
    post('/api/v1/fs/mkdir', (call) => {
      const { uri, description, acl } = bodyFields(call);
      const address = call.files.locate(required(uri, 'uri'));
      // Comes first, so that an address in use is refused before its summaries or access list
      // could be overwritten.
      if (tree.find(address)) throw taken(address);
      call.files.target(address, true);
      if (typeof description === 'string') writeSummaries(tree, address, description);
      if (acl) rights.lists.set(address, readAcl(acl));
      return ok({ uri: address });
    }),
    del('/api/v1/fs', (call) => {
      const { files, query, user } = call;
      const uri = uriOf(call);
      const node = tree.node(uri);
      // Only the literal "false" turns this check on. If the parameter is absent, a directory is
      // deleted with its content. Files and empty directories pass either way.
      if (query.get('recursive') === 'false' && isDirectory(node) && node.children.size > 0) {
        throw invalid(`${uri} is not empty: delete it recursively`);
      }
      if (query.get('wait') === 'true') {
        files.remove(uri);
        return ok({ uri });
      }
      // The removal below runs in a task, where a refusal would come too late for this answer.
      // Checking the right now lets it reach the caller directly.
      files.allow('write', uri);
      const work = () => {
        files.remove(uri);
        return {};
      };
      const { task_id } = tasks.start({ owner: user, type: 'fs_rm', resource: uri, work });
      return ok({ uri, task_id });
    }),
    post('/api/v1/fs/mv', (call) => {
      const { from_uri, to_uri } = fromAndTo(call);
      call.files.move(from_uri, to_uri);
      return ok({ from_uri, to_uri });
    }),
    post('/api/v1/fs/cp', (call) => {
      const { from_uri, to_uri } = fromAndTo(call);
      // Only the boolean true allows copying a directory; the string "true" is refused.
      if (isDirectory(tree.node(from_uri)) && bodyFields(call).recursive !== true) {
        throw invalid(`${from_uri} is a directory: copy it recursively`);
      }
      call.files.copy(from_uri, to_uri);
      return ok({ from_uri, to_uri });
    }),
  ];
}

/** Resolves the URI of the node that the query names. */
export function uriOf({ files, query }: RestCall): string {
  return files.locate(required(query.get('uri'), 'uri'));
}

/** Returns links in canonical form, since clients compare URIs. */
function memoryLinks(call: RestCall) {
  const { links } = memoryFields(call.files.text(uriOf(call)));
  // The links come from the file's own text, so their shape is not certain. Anything but an array
  // counts as no links, and entries that are not records are dropped.
  if (!Array.isArray(links)) return [];
  return links.filter(isRecord).map((link) => ({ ...link, to_uri: call.files.locate(String(link.to_uri)) }));
}

function listing(call: RestCall, levels: number): Iterable<string> {
  const directory = uriOf(call);
  call.files.tree.node(directory);
  return call.files.below(directory, levels, call.query.get('show_all_hidden') === 'true');
}

function byTime(tree: Tree, addresses: Iterable<string>, query: URLSearchParams): string[] {
  // Newest first is the default. For times 5 and 9 the comparison gives -1 * (5 - 9) = 4, which
  // puts 9 ahead.
  const direction = query.get('sort_order') === 'asc' ? 1 : -1;
  return [...addresses]
    .map((address) => ({ address, time: tree.node(address).changedAt }))
    .sort((a, b) => direction * (a.time - b.time))
    .map(({ address }) => address);
}

/**
 * Returns one page, or the whole listing if no size is given. Builds entries only for that page, since a
 * directory can be large.
 */
function page(addresses: Iterable<string>, { files, query }: RestCall, relativeTo?: string): Answer {
  const start = queryNumber(query, 'offset', 0);
  // The end is exclusive, and node_limit takes precedence over limit. Offset 10 with node_limit 5
  // gives end 15, so positions 10 to 14 are returned.
  const end = start + queryNumber(query, 'node_limit', queryNumber(query, 'limit', Number.MAX_SAFE_INTEGER));
  const options = {
    tags: query.get('include_tags') === 'true',
    abstractLimit:
      query.get('include_abstract') === 'false' ? 0 : queryNumber(query, 'abs_limit', ABSTRACT_LENGTH),
  };
  const isSimple = query.get('simple') === 'true';
  const entries: (Entry | string)[] = [];
  let position = 0;
  for (const address of addresses) {
    // Reaching the end inside the loop proves that one more address exists, so has_more is exact
    // without counting the rest. A limit of 0 therefore tells whether anything lies at the offset.
    if (position === end) return ok(entries, { has_more: true });
    if (position >= start) {
      const rel_path = relativeTo && address.slice(relativeTo.length).replace(/^\//, '');
      const entry = { ...files.entry(address, options), rel_path };
      // The simple form is a bare URI, where a trailing slash is what still tells directories from
      // files.
      entries.push(isSimple ? entry.uri + (entry.isDir ? '/' : '') : entry);
    }
    position += 1;
  }
  return ok(entries, { has_more: false });
}

function fromAndTo(call: RestCall) {
  const { from_uri, to_uri } = bodyFields(call);
  return {
    from_uri: call.files.locate(required(from_uri, 'from_uri')),
    to_uri: call.files.locate(required(to_uri, 'to_uri')),
  };
}
