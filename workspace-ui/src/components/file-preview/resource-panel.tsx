import { Button } from '@ui-base/controls/primitives/button';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { useContext, useEffect, useId } from 'react';
import { useActionScope } from './actions/preview-action-scope';
import { usePreviewActionContext } from './actions/use-preview-action-context';
import { usePreviewOperations } from './actions/use-preview-operations';
import { linkSettings } from './content/link-settings';
import { PartNotice } from './content/part-notice';
import { PreviewContent } from './content/preview-content';
import { PreviewLayers } from './content/preview-layers';
import { usePageGuard } from './content/use-page-guard';
import { DraftOffer } from './editing/draft-offer';
import type { ConfirmLeave } from './editing/use-discard-confirmation';
import type { PreviewEditing } from './editing/use-preview-editing';
import { PreviewHeader } from './header/preview-header';
import type { PreviewActionContext } from './model/preview-action';
import { PreviewFileReadyContext } from './model/preview-host-context';
import type { PreviewSource } from './model/preview-source';
import type { DirectoryPreviewTab, FilePreviewTab, PreviewToolbarOptions } from './model/preview-tab';
import { usePreviewTexts } from './model/preview-texts';
import { hasContent, needsViewer } from './model/source-kind';
import { DownloadActionContext } from './states/state-views';
import type { ViewModes } from './tabs/use-view-modes';

interface ResourcePanelProps {
  tab: FilePreviewTab | DirectoryPreviewTab;
  /** The file that the tab or its active level shows. */
  file: FilePreviewTab;
  levelKey?: string;
  toolbar: Required<PreviewToolbarOptions>;
  view: ViewModes;
  editing: PreviewEditing;
  confirmLeave: ConfirmLeave;
  onSelectLevel(key: string): void;
}

/** The header, the levels and the body of a file or directory tab. */
export function ResourcePanel(props: ResourcePanelProps) {
  const { tab, file, levelKey, toolbar, view, editing, confirmLeave, onSelectLevel } = props;
  const { source, slots } = file;
  const text = usePreviewTexts();
  const host = useContext(PreviewFileReadyContext);
  const actionScope = useActionScope();
  const { openParent, openUri, copyPath } = usePreviewOperations(file);
  const context = usePreviewActionContext({ file, levelKey, view, editing, confirmLeave, copyPath });
  useFileReadyReport(tab, context, toolbar.edit);
  const levelsId = useId();

  const levels = tab.levels ?? [];
  const showLevels = tab.kind === 'file' ? levels.length > 0 : levels.length > 1 && !tab.loading;
  const levelPanel = showLevels && { role: 'tabpanel', 'aria-labelledby': `${levelsId}-${levelKey}` };
  const actions = (typeof tab.actions === 'function' ? tab.actions(context) : tab.actions) ?? [];
  const download = actions.flat().find((item) => item.kind === 'download' && !item.disabled);
  const downloadAction = download && {
    label: download.label,
    pending: actionScope.pending,
    run: () => void actionScope.execute(download),
  };
  const viewer = {
    ...view.reports,
    ...linkSettings(tab.kind === 'directory' || Boolean(host?.resourceFileLinks), openUri, source.part),
    viewMode: view.viewMode,
    onViewModeChange: view.setViewMode,
  };
  const awaitsViewSwitch =
    view.pending &&
    toolbar.viewSwitch &&
    slots?.actions === undefined &&
    hasContent(source) &&
    needsViewer(source);
  const draftAddress = file.editing?.keptDrafts?.address;
  const canContinue =
    draftAddress !== undefined && toolbar.edit && context.canEdit && !editing.showEditor && !file.loading;
  const guard = usePageGuard(source.path, !file.loading && hasContent(source));
  const shown = guard.isDistrusted ? { ...file, source: asPlainText(source) } : file;
  const preview = () => {
    guard.trust();
    // The text viewer has only the other mode.
    view.setViewMode('preview');
  };
  const isPathPending = !editing.showEditor && Boolean(file.loading || awaitsViewSwitch);

  return (
    <>
      <PreviewHeader
        context={context}
        actions={actions}
        toolbar={toolbar}
        slots={slots}
        breadcrumbPending={isPathPending || Boolean(slots?.breadcrumbPending)}
        onOpenParent={openParent}
      />
      {showLevels && (
        <TabStrip
          id={levelsId}
          label={text.viewSwitch}
          className="kx-file-preview__levels"
          activeKey={levelKey ?? ''}
          items={levels.map(({ key, label, disabled }) => ({
            key,
            label,
            disabled: disabled || editing.phase === 'loading',
          }))}
          onChange={onSelectLevel}
        />
      )}
      {canContinue && (
        <DraftOffer address={draftAddress} disabled={context.busy} onContinue={context.startEditing} />
      )}
      <div className="kx-file-preview__body" {...levelPanel}>
        <DownloadActionContext value={downloadAction}>
          <PreviewLayers
            identity={JSON.stringify([tab.key, levelKey])}
            needsLoad={needsViewer(shown.source) && !editing.showEditor}
          >
            {(role) => (
              <PreviewContent
                tab={shown}
                viewer={viewer}
                editing={editing}
                role={role}
                onCancelEditing={context.cancelEditing}
              />
            )}
          </PreviewLayers>
        </DownloadActionContext>
      </div>
      {guard.isDistrusted && !editing.showEditor && (
        <p role="status" className="kx-file-preview__notice">
          <span>{text.shownAsText}</span>
          <Button size="small" variant="text" onClick={preview}>
            {text.showAnyway}
          </Button>
        </p>
      )}
      {source.part && !editing.showEditor && <PartNotice part={source.part} />}
      {editing.versionNotCreated && (
        <p role="status" className="kx-file-preview__notice kx-file-preview__notice--version">
          {text.versionNotCreated}
        </p>
      )}
      {slots?.footer && <div className="kx-file-preview__footer">{slots.footer}</div>}
    </>
  );
}

/** Without its identity, the source gets a viewer of its own. */
const asPlainText = (source: PreviewSource): PreviewSource => ({
  ...source,
  fileType: 'text',
  identity: undefined,
});

/** Tells the file browser that a file is loaded, and whether its editor can be opened now. */
function useFileReadyReport(
  tab: ResourcePanelProps['tab'],
  context: PreviewActionContext,
  editAllowed: boolean,
) {
  const onFileReady = useContext(PreviewFileReadyContext)?.onFileReady;
  const isLoadedFile = tab.kind === 'file' && !tab.loading;
  const canStart = editAllowed && context.canEdit && !context.busy && !tab.disabled;
  const startEditing = canStart ? context.startEditingAtAnnotation : undefined;
  useEffect(() => {
    if (isLoadedFile) onFileReady?.(tab.key, startEditing);
  }, [isLoadedFile, onFileReady, tab.key, startEditing]);
}
