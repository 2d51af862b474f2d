import { randomBytes } from 'node:crypto';
import { isWithin } from './address';

export interface Commit {
  id: string;
  /** Position among all commits. */
  number: number;
  parent?: string;
  message: string;
  author: string;
  seconds: number;
}

export interface FileVersion {
  commit: Commit;
  /** Absent when the commit deleted the file. */
  content?: Uint8Array;
}

export interface HistoryData {
  versions: Map<string, FileVersion[]>;
  head?: Commit;
}

/** Stores every version of every file, oldest first, including those of deleted files. */
export class History {
  constructor(readonly data: HistoryData = { versions: new Map() }) {}

  commit(message: string, author: string, atMs: number): Commit {
    const { head } = this.data;
    this.data.head = {
      id: randomBytes(20).toString('hex'),
      number: (head?.number ?? 0) + 1,
      parent: head?.id,
      message,
      author,
      seconds: Math.floor(atMs / 1000),
    };
    return this.data.head;
  }

  add(address: string, version: FileVersion): void {
    this.data.versions.set(address, [...this.versions(address), version]);
  }

  versions(address: string): FileVersion[] {
    return this.data.versions.get(address) ?? [];
  }

  latest(address: string): FileVersion | undefined {
    return this.versions(address).at(-1);
  }

  /** Returns the file's version at a commit. */
  at(address: string, commitId: string): FileVersion | undefined {
    const number = this.find(commitId)?.number ?? 0;
    return this.versions(address).findLast(({ commit }) => commit.number <= number);
  }

  find(commitId: string): Commit | undefined {
    for (const versions of this.data.versions.values()) {
      for (const { commit } of versions) if (commit.id === commitId) return commit;
    }
    return undefined;
  }

  /** Returns the commits that touched these URIs or their descendants, newest first. */
  log(addresses: string[], until = Number.POSITIVE_INFINITY): Commit[] {
    const commits = new Set<Commit>();
    for (const [address, versions] of this.data.versions) {
      if (!addresses.some((each) => isWithin(address, each))) continue;
      for (const { commit } of versions) if (commit.number <= until) commits.add(commit);
    }
    return [...commits].sort((a, b) => b.seconds - a.seconds || b.number - a.number);
  }
}
