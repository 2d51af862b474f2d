import { isAbortedRequest } from '@workspace-ui/client/aborted-request';
import type { AclLevel } from '@workspace-ui/server/acl-report';
import { useEffect, useEffectEvent, useState } from 'react';

export type LoadPermission = (uri: string, signal: AbortSignal) => Promise<AclLevel | undefined>;

export interface PermissionLookup {
  level?: AclLevel;
  failed?: boolean;
}

interface PermissionLevelOptions {
  /** Absent for a node without access control. */
  uri?: string;
  /** Identifies the node and the connection. A result for another key counts as absent. */
  key: string;
  refreshGeneration: number;
  load: LoadPermission;
  onSettled(lookup: PermissionLookup): void;
}

/** Looks up the user's level on a node. The last result stays while `recheck` or a refresh looks it up again. */
export function usePermissionLevel({ uri, key, refreshGeneration, load, onSettled }: PermissionLevelOptions) {
  const [stored, setStored] = useState<{ key: string; lookup: PermissionLookup }>();
  const [revision, setRevision] = useState(0);
  const settle = useEffectEvent((lookup: PermissionLookup) => {
    setStored({ key, lookup });
    onSettled(lookup);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key and both counters ask for a new lookup
  useEffect(() => {
    if (uri === undefined) return;
    const controller = new AbortController();
    const { signal } = controller;
    load(uri, signal).then(
      (level) => signal.aborted || settle({ level }),
      (error) => isAbortedRequest(error, signal) || settle({ failed: true }),
    );
    return () => controller.abort();
  }, [uri, key, refreshGeneration, revision, load]);

  const recheck = () => setRevision((count) => count + 1);
  return {
    lookup: uri !== undefined && stored?.key === key ? stored.lookup : undefined,
    recheck,
    /** Withdraws the known level until a new lookup has ended. */
    invalidate() {
      setStored(undefined);
      recheck();
    },
  };
}
