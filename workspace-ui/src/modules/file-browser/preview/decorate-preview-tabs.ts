import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import type { FileEditingCapability } from '@workspace-ui/components/file-preview/model/file-editing-capability';
import type { PreviewActions } from '@workspace-ui/components/file-preview/model/preview-action';
import type { PreviewSlots, PreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import type { BrowserPreviewSlots } from '../state/preview-slots';
import { type PreviewLink, resolvePreviewLink } from './resolve-preview-link';

export interface TabDecoration {
  readOnly: boolean;
  /** A line that was asked for and isn't among those that are shown. */
  missingLine?: number;
  actions: PreviewActions;
  slots: PreviewSlots;
  onOpenLink(link: PreviewLink): unknown;
  onSaved(key: string): void;
  onCancelled(): void;
}

/** Gives the tabs of files and directories their actions, slots and links. */
export function decoratePreviewTabs(tabs: readonly PreviewTab[], decoration: TabDecoration): PreviewTab[] {
  return tabs.map((tab) => {
    if (tab.kind === 'content') return tab;
    const openUri = (target: string) => {
      const link = resolvePreviewLink(target, tab.key, tab.kind === 'file');
      return link && decoration.onOpenLink(link);
    };
    const decorated = {
      ...tab,
      actions: decoration.actions,
      operations: { ...tab.operations, openUri },
      slots: { ...tab.slots, ...decoration.slots },
    };
    const part = decorated.kind === 'file' ? decorated.source.part : undefined;
    if (decorated.kind === 'file' && part)
      decorated.source = { ...decorated.source, part: { ...part, missingLine: decoration.missingLine } };
    if (decorated.kind !== 'file' || !decorated.editing) return decorated;
    return {
      ...decorated,
      editing: decoration.readOnly ? undefined : observed(decorated.editing, tab.key, decoration),
    };
  });
}

/** Applies the host's view of system directories, and its way of editing one system file. */
export function applySystemPreviewSlots(
  tabs: readonly PreviewTab[],
  { systemDirectoryBody, systemFileEditing }: BrowserPreviewSlots,
): PreviewTab[] {
  return tabs.map((tab) => {
    if (!isSystemScopeUri(tab.key)) return tab;
    if (tab.kind === 'directory' && systemDirectoryBody)
      return { ...tab, slots: { emptyFallback: systemDirectoryBody } };
    const isEditable = tab.kind === 'file' && !tab.loading && tab.key === systemFileEditing?.uri;
    return isEditable ? { ...tab, editing: systemFileEditing.editing } : tab;
  });
}

function observed(
  editing: FileEditingCapability,
  key: string,
  decoration: TabDecoration,
): FileEditingCapability {
  return {
    ...editing,
    onSave(draft) {
      editing.onSave?.(draft);
      decoration.onSaved(key);
    },
    onCancel(draft) {
      editing.onCancel?.(draft);
      decoration.onCancelled();
    },
  };
}
