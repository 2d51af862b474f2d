import { isIgnoredPath, type LocalReadResult } from './local-upload-item';
import { waitForNextPaint } from './wait-for-next-paint';

/** A file or folder, whichever of the browser's two file system APIs it came from. */
type WalkNode = { name: string } & ({ getFile(): Promise<File> } | { children(): AsyncIterable<WalkNode> });

interface FoundFile {
  relativePath: string;
  getFile(): Promise<File>;
}

const VISITS_PER_CHECK = 24;
/** Waiting for a paint at every check would make a large folder take many times longer. */
const WORK_BETWEEN_PAINTS_MS = 50;

export const walkDroppedEntry = (entry: FileSystemEntry, limit: number, signal: AbortSignal) =>
  walk(entryNode(entry), limit, signal);

export const readDirectoryHandle = (handle: FileSystemDirectoryHandle, limit: number, signal: AbortSignal) =>
  walk(handleNode(handle), limit, signal);

async function walk(root: WalkNode, limit: number, signal: AbortSignal): Promise<LocalReadResult> {
  const collector = createRetentionCollector(limit);
  const ignoredPaths: string[] = [];
  const unreadablePaths: string[] = [];

  function leaveOut(path: string, error: unknown): void {
    if (signal.aborted || path === root.name) throw error;
    unreadablePaths.push(path);
  }

  /** Returns whether the node is or contains a file to upload. */
  async function visit(node: WalkNode, path: string): Promise<boolean> {
    await collector.visit();
    signal.throwIfAborted();
    if (isIgnoredPath(path)) {
      ignoredPaths.push(path);
      return false;
    }
    if ('getFile' in node) {
      collector.retain({ getFile: node.getFile, relativePath: path });
      return true;
    }
    let hasFile = false;
    try {
      for await (const child of node.children()) {
        if (await visit(child, `${path}/${child.name}`)) hasFile = true;
      }
      if (!hasFile) collector.retain(path);
    } catch (error) {
      leaveOut(path, error);
    }
    return hasFile;
  }

  await visit(root, root.name);
  return { ...(await collector.result(leaveOut)), ignoredPaths, unreadablePaths };
}

/** Keeps the newest `limit` files and folder paths of a walk, and lets the page paint during a long one. */
function createRetentionCollector(limit: number) {
  const kept: (FoundFile | string)[] = [];
  let retainedCount = 0;
  let visitCount = 0;
  let lastPaint = performance.now();
  return {
    async visit(): Promise<void> {
      visitCount++;
      if (visitCount % VISITS_PER_CHECK !== 0 || performance.now() - lastPaint < WORK_BETWEEN_PAINTS_MS)
        return;
      await waitForNextPaint();
      lastPaint = performance.now();
    },
    retain(entry: FoundFile | string): void {
      retainedCount++;
      if (kept.push(entry) > limit) kept.shift();
    },
    // Opening a file is a round trip to the browser process, so only the kept ones are opened.
    result: async (onUnreadable: (path: string, error: unknown) => void): Promise<LocalReadResult> => {
      const opened = await Promise.all(
        kept
          .filter((entry) => typeof entry !== 'string')
          .map(async ({ getFile, relativePath }) => {
            try {
              return [{ file: await getFile(), relativePath, reopen: getFile }];
            } catch (error) {
              onUnreadable(relativePath, error);
              return [];
            }
          }),
      );
      return {
        files: opened.flat(),
        directoryPaths: kept.filter((entry) => typeof entry === 'string'),
        discardedCount: retainedCount - kept.length,
      };
    },
  };
}

function entryNode(entry: FileSystemEntry): WalkNode {
  const { name } = entry;
  if (entry.isFile) {
    return {
      name,
      getFile: () => new Promise((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject)),
    };
  }
  return {
    name,
    async *children() {
      const reader = (entry as FileSystemDirectoryEntry).createReader();
      // A reader returns at most 100 entries per call, and an empty batch at the end.
      for (;;) {
        const batch = await new Promise<FileSystemEntry[]>((resolve, reject) =>
          reader.readEntries(resolve, reject),
        );
        if (batch.length === 0) return;
        yield* batch.map(entryNode);
      }
    },
  };
}

function handleNode(handle: FileSystemDirectoryHandle | FileSystemFileHandle): WalkNode {
  const { name } = handle;
  if (handle.kind === 'file') return { name, getFile: () => handle.getFile() };
  return {
    name,
    async *children() {
      for await (const child of handle.values()) yield handleNode(child);
    },
  };
}
