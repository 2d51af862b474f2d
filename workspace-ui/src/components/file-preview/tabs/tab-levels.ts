import type { DirectoryPreviewTab, FilePreviewTab, PreviewLevel, PreviewTab } from '../model/preview-tab';

/** A tab with its active level applied. */
export interface DisplayedTab {
  tab: PreviewTab;
  levelKey?: string;
  /** The file that the tab shows; a directory shows its active level as a file. Absent for a content tab. */
  file?: FilePreviewTab;
}

/** `chosenLevelKey` is the user's last choice, which applies unless the host controls the level. */
export function applyActiveLevel(tab: PreviewTab, chosenLevelKey?: string): DisplayedTab {
  if (tab.kind === 'content') return { tab };
  const wanted = tab.activeLevelKey ?? chosenLevelKey;
  if (tab.kind === 'directory') {
    const level = findLevel(tab.levels, wanted ?? tab.defaultLevelKey);
    return { tab, levelKey: level?.key, file: level && directoryLevelFile(tab, level) };
  }
  const level = findLevel(tab.levels?.filter(({ disabled }) => !disabled) ?? [], wanted);
  if (!level) return { tab, file: tab };
  const file = {
    ...tab,
    source: level.source,
    editing: level.editing,
    resources: level.resources ?? tab.resources,
  };
  return { tab: file, levelKey: level.key, file };
}

const findLevel = (levels: readonly PreviewLevel[], key?: string) =>
  levels.find((level) => level.key === key) ?? levels[0];

function directoryLevelFile(directory: DirectoryPreviewTab, level: PreviewLevel): FilePreviewTab {
  return {
    kind: 'file',
    key: `${directory.key}::${level.key}`,
    source: level.source,
    loading: directory.loading,
    emptyLabel: level.emptyLabel,
    resources: level.resources ?? directory.resources,
    resolveImage: directory.resolveImage,
    trustsImages: directory.trustsImages,
    operations: directory.operations,
    slots: directory.slots,
  };
}
