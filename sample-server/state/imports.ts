import { decodePart } from '../http/decode-part';
import { childOf, nameOf, RESOURCES } from '../tree/address';
import { changedTags, type UserFiles, writeSummaries } from '../tree/user-files';
import type { Task, Tasks } from './tasks';
import type { Upload } from './uploads';

/** The source of an import: an uploaded file or a URL. */
export type Source = { upload: Upload } | { path: string };

export interface ImportTarget {
  /** The exact target URI, or else its parent directory. Defaults to the shared resources. */
  to?: string;
  parent?: string;
  createParent?: boolean;
}

export interface ImportOptions {
  tags?: string[];
  tagMode?: string;
  type?: 'add_resource' | 'connector_import';
}

/** Starts the task; the resource can be read when it has ended. */
export function startImport(
  tasks: Tasks,
  files: UserFiles,
  source: Source,
  target: ImportTarget,
  { tags = [], tagMode, type = 'add_resource' }: ImportOptions = {},
): { root_uri: string; task: Task } {
  const root_uri = importAddress(files, source, target);
  files.allow('write', root_uri);
  const task = tasks.start({
    owner: files.user,
    type,
    resource: root_uri,
    work: () => {
      // A repeated fetch of the same source finds nothing new.
      const isUnchanged = type === 'connector_import' && files.tree.find(root_uri);
      if (!isUnchanged) store(files, source, root_uri);
      const node = files.tree.node(root_uri);
      node.tags = changedTags(node.tags, tags, tagMode);
      return { root_uri };
    },
  });
  return { root_uri, task };
}

function importAddress(files: UserFiles, source: Source, { to, parent, createParent }: ImportTarget): string {
  if (to) return files.locate(to);
  const name = 'upload' in source ? source.upload.name : nameOfAddress(source.path);
  return childOf(files.target(files.locate(parent || RESOURCES), createParent), name);
}

function store(files: UserFiles, source: Source, address: string): void {
  if ('upload' in source) {
    files.write(address, source.upload.content, `import ${source.upload.name}`);
    return;
  }
  // Nothing is really fetched. A placeholder page names the source.
  const page = `# ${nameOf(address)}\n\nThe sample server fetches nothing. Source: ${source.path}\n`;
  const message = `import ${source.path}`;
  if (address.endsWith('.md')) {
    files.write(address, page, message);
    return;
  }
  if (files.tree.find(address)) files.tree.remove(address, { author: files.user });
  files.write(childOf(address, 'README.md'), page, message);
  writeSummaries(files.tree, address, `Imported from ${source.path}`, page);
}

/** A page becomes a markdown file, anything else (a repository, a bucket) a directory. */
function nameOfAddress(path: string): string {
  const parts = path
    .replace(/[?#].*$/, '')
    .split(/[/:]+/)
    .filter(Boolean);
  const last = decodePart(parts.at(-1) ?? 'resource');
  if (!/^https?:/i.test(path) || last.endsWith('.git')) return last.replace(/\.git$/, '');
  return `${last.replace(/\.\w{1,5}$/, '')}.md`;
}
