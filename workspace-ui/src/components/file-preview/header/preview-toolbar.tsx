/*
 * Shows the commands for the current file. During editing just the leave and save buttons appear;
 * otherwise there is the preview/source switch, the edit button, the pinned actions, the grouped
 * remaining actions and the host's extras, in that order. State and commands come from the action
 * context, and nearly every control is locked while that context is busy.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { CheckIcon, EditIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import type { ReactNode } from 'react';
import { ActionGroupButton } from '../actions/action-group-button';
import { groupActions } from '../actions/group-actions';
import type { PreviewActionContext, PreviewActionList } from '../model/preview-action';
import type { PreviewToolbarOptions } from '../model/preview-tab';
import { usePreviewTexts } from '../model/preview-texts';

interface PreviewToolbarProps {
  context: PreviewActionContext;
  toolbar: Required<PreviewToolbarOptions>;
  actions: PreviewActionList;
  extraActions?: ReactNode;
}

export function PreviewToolbar({ context, toolbar, actions, extraActions }: PreviewToolbarProps) {
  const text = usePreviewTexts();
  // Comes before everything else, so neither the host's actions nor the view switch can be reached
  // while a draft is open.
  if (context.editing) return <EditingToolbar context={context} />;

  // Each pinned action gets a button of its own as a single group with a single item, while the
  // other groups share one button.
  const { pinned, groups } = groupActions(actions);
  // The host's option and the file's ability must both agree; the same holds for editing.
  const showSwitch = toolbar.viewSwitch && context.canSwitchView;
  const showEdit = toolbar.edit && context.canEdit;
  // Returns nothing rather than an empty toolbar element that would still take part in the layout.
  if (!showSwitch && !showEdit && !pinned.length && !groups.length && !extraActions) return null;
  return (
    <div className="kx-file-preview__toolbar">
      {showSwitch && <ViewSwitch context={context} />}
      {showEdit && (
        <Tooltip content={text.edit}>
          <Button
            size="small"
            variant="text"
            className="kx-file-preview__toolbar-button"
            aria-label={text.edit}
            disabled={context.busy}
            onClick={() => context.startEditing()}
          >
            <EditIcon width={14} height={14} />
          </Button>
        </Tooltip>
      )}
      {pinned.map((item) => (
        <ActionGroupButton key={item.key} groups={[[item]]} disabled={context.busy} />
      ))}
      <ActionGroupButton groups={groups} disabled={context.busy} />
      {extraActions}
    </div>
  );
}

/**
 * Exactly one of the two buttons is pressed, as both compare themselves with the one view mode in
 * the context.
 */
function ViewSwitch({ context }: { context: PreviewActionContext }) {
  const text = usePreviewTexts();
  return (
    // biome-ignore lint/a11y/useSemanticElements: two toggle buttons are no form's fieldset
    <div role="group" aria-label={text.viewSwitch} className="kx-file-preview__switch">
      {(['preview', 'source'] as const).map((mode) => (
        <button
          key={mode}
          type="button"
          className="kx-file-preview__switch-item"
          aria-pressed={context.viewMode === mode}
          disabled={context.busy}
          onClick={() => context.setViewMode(mode)}
        >
          {mode === 'preview' ? text.previewMode : text.sourceMode}
        </button>
      ))}
    </div>
  );
}

/**
 * Leaving stays possible while the context is busy, for instance during a running save; only the
 * save button shows the loading state. Both handlers are wrapped so that the click event isn't
 * passed on as an argument.
 */
function EditingToolbar({ context }: { context: PreviewActionContext }) {
  const text = usePreviewTexts();
  // This hook is the reason for a separate component: it is mounted only when the save button is
  // actually shown.
  const exposureRef = useExposureEvent('file_preview_save_show');
  return (
    <div className="kx-file-preview__toolbar">
      <div className="kx-file-preview__edit-actions">
        <Button
          size="small"
          variant="text"
          className="kx-file-preview__edit-action"
          onClick={() => context.cancelEditing()}
        >
          <RemoveIcon width={14} height={14} aria-hidden="true" />
          {text.leaveEditing}
        </Button>
        <Button
          ref={exposureRef}
          size="small"
          variant="primary"
          className="kx-file-preview__edit-action"
          loading={context.busy}
          onClick={() => context.saveEditing()}
        >
          <CheckIcon width={14} height={14} />
          {text.save}
        </Button>
      </div>
    </div>
  );
}
