import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { CompileRunOutput } from '@workspace-ui/server/compile-records';
import { useState } from 'react';
import { useCompilationSource } from '../frame/compilation-source-context';
import { readStatusOf } from './read-status';
import { useCachedCommitTime, useVersionContent, useVersionDiff, useVersionPages } from './use-version-reads';
import { inDisplayOrder, outputFileEntries, toVersionChoices, type VersionChoice } from './version-choices';

export type VersionViewMode = 'preview' | 'markdown';

export type OutputVersionModel = ReturnType<typeof useOutputVersionHistory>;

interface OutputVersionOptions {
  /** Identifies the run whose outputs are shown. */
  ownerKey: string;
  outputs: readonly CompileRunOutput[];
  showChangesByDefault: boolean;
}

/** The user's choices for one file of one run. An absent field takes its default. */
interface Selection {
  owner: string;
  fileId: string;
  commitId?: string;
  baseCommitId?: string;
  isDiffVisible?: boolean;
  viewMode?: VersionViewMode;
}

// A retry joins a running read instead of restarting it.
const UNLESS_RUNNING = { cancelRefetch: false };

/** Holds the selected output file, version and base version, and reads them from the server. */
export function useOutputVersionHistory({ ownerKey, outputs, showChangesByDefault }: OutputVersionOptions) {
  const { source, scopeKey } = useCompilationSource();
  const owner = JSON.stringify([scopeKey, ownerKey]);
  const [stored, setStored] = useState<Selection>();
  const files = outputFileEntries(outputs);
  const chosenFile = stored?.owner === owner ? files.find(({ id }) => id === stored.fileId) : undefined;
  const selectedFile = chosenFile ?? files[0];
  const selection: Selection = chosenFile && stored ? stored : { owner, fileId: selectedFile?.id ?? '' };

  const uri = selectedFile?.uri ?? '';
  const isEnabled = Boolean(ownerKey && uri && source.listVersions && source.readContent && source.readDiff);
  const file = { uri, ownerKey, isEnabled };
  const outputSnapshotId = selectedFile?.snapshotId || selectedFile?.latestSnapshotId || '';
  const commitId = selection.commitId ?? outputSnapshotId;

  const list = useVersionPages(file);
  const records = list.data?.pages.flatMap((page) => page.versions) ?? [];
  const versions = toVersionChoices(records, uri, outputSnapshotId);
  const outputSnapshotChoice: VersionChoice | undefined =
    outputSnapshotId && !versions.some((version) => version.isOutputSnapshot)
      ? { commitId: outputSnapshotId, isOutputSnapshot: true, isRestore: false }
      : undefined;
  const cachedCommitTime = useCachedCommitTime(file);
  const choices = [...versions, ...(outputSnapshotChoice ? [outputSnapshotChoice] : [])].map((choice) => ({
    ...choice,
    updatedAtSeconds: choice.updatedAtSeconds ?? cachedCommitTime(choice.commitId),
  }));
  const baseChoices = choices.filter((choice) => choice.commitId !== commitId);
  const baseCommitId =
    findChoice(baseChoices, selection.baseCommitId)?.commitId ?? predecessorOf(commitId, versions);

  const isOnlyVersion = versions.length === 1 && versions[0]?.commitId === commitId;
  const canViewAddedFileDiff = isOnlyVersion && !list.hasNextPage && !outputSnapshotChoice;
  const canViewDiff = canViewAddedFileDiff || (commitId !== '' && baseChoices.length > 0);
  const isDiffVisible =
    selection.isDiffVisible ?? (showChangesByDefault && (baseCommitId !== '' || canViewAddedFileDiff));

  const content = useVersionContent(file, commitId);
  const version = content.error ? undefined : content.data;
  const diff = useVersionDiff({ ...file, isEnabled: isEnabled && isDiffVisible }, baseCommitId, commitId);

  const identity = JSON.stringify([owner, selection.fileId, commitId, baseCommitId]);
  const isCurrent = useStableCallback((madeFor: string) => isEnabled && madeFor === identity);
  /** Makes an action do nothing once the selection of its render has been replaced. */
  const whileCurrent =
    <Args extends unknown[]>(action: (...args: Args) => unknown) =>
    (...args: Args) => {
      if (isCurrent(identity)) action(...args);
    };
  const change = (changes: Partial<Selection>) => setStored({ ...selection, ...changes });

  return {
    files,
    selectedFile,
    commitId,
    baseCommitId,
    /** In server order, so the first is the file's current version. */
    versions,
    selectedChoice: findChoice(choices, commitId),
    /** The run's own version, while it isn't among the loaded ones. */
    outputSnapshotChoice,
    versionChoices: inDisplayOrder(versions),
    baseChoices,
    listStatus: readStatusOf(list.isFetchNextPageError ? null : list.error, list.isPending),
    contentStatus: readStatusOf(content.error, commitId !== '' && content.isPending),
    diffStatus: readStatusOf(diff.error, diff.isEnabled && diff.isPending),
    content: version?.isDeleted ? undefined : version?.content,
    isDeletedVersion: version?.isDeleted === true,
    diffText: diff.error ? undefined : diff.data?.diffText,
    hasMoreVersions: list.hasNextPage,
    hasMoreVersionsError: list.isFetchNextPageError,
    isLoadingMoreVersions: list.isFetchingNextPage,
    canViewDiff,
    canViewAddedFileDiff,
    isDiffVisible,
    viewMode: selection.viewMode ?? 'preview',

    retryList: whileCurrent(() => list.refetch(UNLESS_RUNNING)),
    retryContent: whileCurrent(() => content.isEnabled && content.refetch(UNLESS_RUNNING)),
    retryDiff: whileCurrent(() => diff.isEnabled && diff.refetch(UNLESS_RUNNING)),
    loadMore: whileCurrent(() => list.hasNextPage && list.fetchNextPage(UNLESS_RUNNING)),
    selectFile: whileCurrent((fileId: string) => {
      if (files.some(({ id }) => id === fileId)) setStored({ owner, fileId });
    }),
    selectVersion: whileCurrent((id: string) => {
      if (findChoice(choices, id)) change({ commitId: id, baseCommitId: undefined, isDiffVisible });
    }),
    /** The empty text brings back the default base. */
    selectBaseVersion: whileCurrent((id: string) => {
      if (!id || findChoice(baseChoices, id)) change({ baseCommitId: id });
    }),
    setDiffVisible: whileCurrent((isOn: boolean) => change({ isDiffVisible: isOn && canViewDiff })),
    setViewMode: whileCurrent((viewMode: VersionViewMode) => change({ viewMode })),
  };
}

const findChoice = (choices: readonly VersionChoice[], commitId: string | undefined) =>
  choices.find((choice) => choice.commitId === commitId);

function predecessorOf(commitId: string, versions: readonly VersionChoice[]): string {
  const index = versions.findIndex((version) => version.commitId === commitId);
  return (index >= 0 && versions[index + 1]?.commitId) || '';
}
