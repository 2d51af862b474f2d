import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { InitialAnnotation } from '@workspace-ui/components/file-preview/model/file-editing-capability';
import type { FilePreviewTab, PreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import type { WikiConflictRecord } from '@workspace-ui/components/wiki-dashboard/wiki-conflict-record';
import { isEditableTextFile } from '@workspace-ui/server/path-rules';
import { useRef } from 'react';
import type { BrowserFileEditing } from '../editing/file-editing';
import { dashboardKeyOf } from '../model/dashboard-descriptor';
import type { PreviewActionSwitches } from '../state/preview-slots';

export interface ConflictEditingOptions {
  tabs: readonly PreviewTab[];
  activeKey: string | undefined;
  canEditConflict: boolean;
  /** Returns true, once, when the open file was opened for repair. */
  takeDirectoryRepair?(): boolean;
  locateDirectoryRepair?: PreviewActionSwitches['locateDirectoryRepair'];
  onActiveKeyChange(key: string): void;
  refreshConflicts(): void;
}

interface ConflictEdit {
  matchText: string;
  record: WikiConflictRecord;
  snapshot: string;
}

/** Leads from a wiki dashboard into the editor, and back to the dashboard after the save. */
export function useConflictEditing(options: ConflictEditingOptions) {
  const { tabs, activeKey, canEditConflict, takeDirectoryRepair, locateDirectoryRepair } = options;
  const { onActiveKeyChange, refreshConflicts } = options;
  const fileTab = tabs.find((tab): tab is FilePreviewTab => tab.kind === 'file');
  const pendingEdit = useRef<ConflictEdit>(undefined);
  const returnsToDashboard = useRef(false);

  const editFile = useStableCallback((matchText: string, record: WikiConflictRecord, snapshot: string) => {
    pendingEdit.current = { matchText, record, snapshot };
    returnsToDashboard.current = true;
    if (fileTab) onActiveKeyChange(fileTab.key);
  });

  const onFileReady = useStableCallback(
    (key: string, startEditing?: (annotation?: InitialAnnotation) => void) => {
      if (!startEditing || key !== fileTab?.key) return;
      const editing: BrowserFileEditing | undefined = fileTab.editing;
      const edit = pendingEdit.current;
      pendingEdit.current = undefined;
      if (!canEditConflict) return;
      if (edit) {
        editing?.selectConflict?.(edit.record, edit.snapshot);
        startEditing(edit.matchText);
      } else if (takeDirectoryRepair?.()) {
        editing?.prepareDirectoryRepair?.();
        returnsToDashboard.current = true;
        startEditing(locateDirectoryRepair && { locate: locateDirectoryRepair });
      }
    },
  );

  const cancel = useStableCallback(() => {
    // The repair may have been refused because the dashboard is out of date.
    if (returnsToDashboard.current) refreshConflicts();
    pendingEdit.current = undefined;
    returnsToDashboard.current = false;
  });

  const afterSave = useStableCallback((key: string) => {
    refreshConflicts();
    if (returnsToDashboard.current) onActiveKeyChange(dashboardKeyOf(key));
    returnsToDashboard.current = false;
  });

  const isOffered =
    canEditConflict &&
    fileTab &&
    activeKey === dashboardKeyOf(fileTab.key) &&
    isEditableTextFile(fileTab.key);
  return { editFile: isOffered ? editFile : undefined, onFileReady, afterSave, cancel };
}
