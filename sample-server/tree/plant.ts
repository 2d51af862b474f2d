/*
 * Fills a tree from seeds in two passes: first the nodes with their versions and summaries, then
 * the access lists. The order matters because a container's children are read from the finished
 * tree, including directories that were created only as parents of seeded files.
 */
import type { AccessRights, AclEntry } from './access';
import { childOf } from './address';
import type { SeedFile } from './seed-file';
import type { Tree } from './tree';
import { writeSummaries } from './user-files';

const DAY_MS = 24 * 3600_000;
/** The owner of content that the sample's users may not see or change. */
const KEEPER = 'user:keeper';

/** Seeds an empty tree with content, history and access rights. `~` is the given user's home. */
export function plant(tree: Tree, rights: AccessRights, seeds: SeedFile[], user: string): void {
  for (const seed of seeds) {
    const address = tree.locate(seed.uri, user);
    const at = seed.modifiedAt ? Date.parse(seed.modifiedAt) : Date.now() - DAY_MS;
    if (seed.uri.endsWith('/')) {
      const directory = tree.makeDirectory(address, at);
      directory.tags = seed.tags ?? [];
      writeSummaries(tree, address, seed.abstract, seed.overview);
    } else {
      plantFile(tree, address, seed, at, user);
    }
  }
  // Keys are canonical addresses, so they match what `childOf` builds below. If two seeds share an
  // address, the later access wins.
  const given = new Map(seeds.map(({ uri, access }) => [tree.locate(uri, user), access]));
  for (const [address, access] of given) {
    if (!access) continue;
    rights.lists.set(address, { restricted: true, entries: entriesFor(access) });
    if (access !== 'container') continue;
    // A container can't be read itself, so its children need their own ACL to be reachable.
    for (const { name } of tree.children(address)) {
      const child = childOf(address, name);
      // A child with its own access is left to its own turn in the outer loop.
      if (!given.get(child)) rights.lists.set(child, { restricted: true, entries: entriesFor('manage') });
    }
  }
}

function plantFile(tree: Tree, address: string, seed: SeedFile, at: number, author: string): void {
  const { history = [], content, deleted, tags = [], abstract } = seed;
  for (const [index, version] of history.entries()) {
    // Earlier versions are a day apart: with two of them, the first is dated two days before `at`
    // and the second one day before.
    const earlier = at - (history.length - index) * DAY_MS;
    tree.write(address, version.content, { message: version.message, author, at: earlier });
  }
  const versioned = !address.includes('/sessions/');
  // `write` returns the stored node, so assigning to it changes the tree itself.
  Object.assign(tree.write(address, content, { author, at, versioned }), {
    tags: [...tags],
    notes: { abstract },
  });
  if (deleted) tree.remove(address, { author, at: Math.min(at + DAY_MS, Date.now()) });
}

function entriesFor(access: string): AclEntry[] {
  const keeper: AclEntry = { principal: KEEPER, level: 'manage' };
  const open = access === 'read' || access === 'write' || access === 'manage';
  // Any other value, such as `container` or `denied`, leaves the keeper as the sole principal.
  return open ? [keeper, { principal: 'user:*', level: access }] : [keeper];
}
