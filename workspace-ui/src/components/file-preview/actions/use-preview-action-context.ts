/*
 * Gathers the source, the view mode, the editing state and the path copying of a file into the one
 * object that actions receive. Changes of mode are tied to the editing session: starting shows the
 * source, and a successful save or a confirmed cancel returns to the preview.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { afterConfirmation, type ConfirmLeave } from '../editing/use-discard-confirmation';
import type { PreviewEditing } from '../editing/use-preview-editing';
import type { InitialAnnotation } from '../model/file-editing-capability';
import type { PreviewActionContext } from '../model/preview-action';
import type { FilePreviewTab } from '../model/preview-tab';
import { detectMediaKind } from '../model/source-kind';
import type { ViewModes } from '../tabs/use-view-modes';

interface ActionContextOptions {
  file: FilePreviewTab;
  levelKey?: string;
  view: ViewModes;
  editing: PreviewEditing;
  confirmLeave: ConfirmLeave;
  copyPath(): Promise<boolean>;
}

/** Builds what the toolbar and the host's actions may read and do. */
export function usePreviewActionContext(options: ActionContextOptions): PreviewActionContext {
  const { file, levelKey, view, editing, confirmLeave, copyPath } = options;
  const { source } = file;
  const { session } = editing;
  const emit = useEmitEvent();
  // Requires an editing capability, a source that isn't media, and no edit already under way.
  const canEdit = file.editing !== undefined && !detectMediaKind(source) && !editing.editing;

  // The checks are repeated at the call, since a host may invoke this without looking at
  // `canEdit`.
  const startEditingAtAnnotation = useStableCallback((annotation?: InitialAnnotation) => {
    if (!canEdit || !file.editing) return;
    view.setViewMode('source');
    void session.start(file.editing, source, annotation);
  });

  return {
    source,
    path: source.path,
    levelKey,
    viewMode: view.viewMode,
    setViewMode(mode) {
      // Choosing the current mode again reports no event.
      if (mode === view.viewMode) return;
      view.setViewMode(mode);
      emit(`file_preview_${mode}_view_select`);
    },
    canSwitchView: view.canSwitchView,
    editing: editing.editing,
    draft: editing.editing ? editing.draft : undefined,
    busy: editing.busy,
    canEdit,
    // The wrapper drops its arguments, so a click event isn't mistaken for an annotation.
    startEditing: () => startEditingAtAnnotation(),
    startEditingAtAnnotation,
    async saveEditing() {
      const saved = await session.saveAndClose();
      // After a failed save the view stays as it is, with the editor still at hand.
      if (saved) view.setViewMode('preview');
      return saved;
    },
    cancelEditing() {
      // When `stopWaiting` returns true, the cancel ends there: no confirmation is asked and
      // nothing is discarded.
      if (session.stopWaiting()) return;
      afterConfirmation(confirmLeave(), () => {
        session.discard();
        view.setViewMode('preview');
        return true;
      });
    },
    canCopyPath: source.path !== '',
    copyPath,
  };
}
