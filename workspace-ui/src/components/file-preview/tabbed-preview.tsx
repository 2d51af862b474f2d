/*
 * Renders the tab row, the panel of the selected tab and the dialogs that guard a draft. Each
 * render resolves the selection first; its tab, file and identities then feed the view modes, the
 * editing session and the navigation. Switching a tab or level goes through the discard
 * confirmation, which is answered by the dialog rendered here. A host can select a tab or ask the
 * same question through the ref handle, and hears about editing through a callback.
 */
import './file-preview.css';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { AlwaysActiveSurface } from '@ui-base/surface/surface-active';
import { classNames } from '@ui-base/text/class-names';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { useEffect, useId, useImperativeHandle, useMemo, useRef } from 'react';
import { PreviewActionScope } from './actions/preview-action-scope';
import { DiscardDialog } from './editing/discard-dialog';
import { useDiscardConfirmation } from './editing/use-discard-confirmation';
import { useEditingFocus } from './editing/use-editing-focus';
import { usePreviewEditing } from './editing/use-preview-editing';
import { VersionNoteDialog } from './editing/version-note-dialog';
import type { FilePreviewProps } from './file-preview-props';
import type { FilePreviewHandle, PreviewToolbarOptions } from './model/preview-tab';
import {
  type PreviewLabels,
  PreviewTextsContext,
  previewTexts,
  renderErrorTexts,
} from './model/preview-texts';
import { ResourcePanel } from './resource-panel';
import { PreviewTabRow } from './tabs/preview-tab-row';
import { useDisplayedTab } from './tabs/use-displayed-tab';
import { useTabNavigation } from './tabs/use-tab-navigation';
import { useViewModes } from './tabs/use-view-modes';

/** A row of tabs over one panel, with the state that they share. */
export function TabbedPreview({
  tabs,
  activeKey,
  defaultActiveKey,
  toolbar,
  labels,
  className,
  onActiveKeyChange,
  onEditingStateChange,
  ref,
  ...attributes
}: Omit<FilePreviewProps, 'slots' | 'locale'>) {
  // Prefix for the tab and panel ids, so that two previews on one page don't clash when their tab
  // keys are equal.
  const id = useId();
  const rootRef = useRef<HTMLDivElement>(null);
  const selection = useDisplayedTab(tabs, activeKey, defaultActiveKey);
  const { tab, file, levelKey, contextIdentity } = selection;
  const texts = useMergedTexts(labels, tab.labels);
  const view = useViewModes(selection);
  // The identity is made of the tab's key and kind, a file's media kind and the level. A new
  // source of the same media kind therefore leaves it unchanged and doesn't start editing over.
  const editing = usePreviewEditing(contextIdentity);
  const discard = useDiscardConfirmation(editing.session);
  const confirmLeave = discard.confirm;
  // The first two terms match the conditions under which the dialogs below are rendered, so a
  // further dialog here needs its own term.
  const isInterrupted = discard.open || editing.phase === 'asking-note' || editing.phase === 'loading';
  useEditingFocus(rootRef, editing.editing, isInterrupted, view.getViewerHandle);
  const { selectTab, selectLevel } = useTabNavigation({
    tabs,
    selection,
    editing,
    confirmLeave,
    onActiveKeyChange,
  });

  // Stable, so that a host which keeps the handle always reaches the latest state.
  const handle: FilePreviewHandle = {
    setActiveTab: useStableCallback(selectTab),
    confirmLeave: useStableCallback(confirmLeave),
    getActiveTab: useStableCallback(() => tab.key),
    getViewerHandle: useStableCallback(() => (tab.kind === 'file' ? view.getViewerHandle() : null)),
    showSource: useStableCallback(() => view.setViewMode('source')),
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: every member of the handle is stable
  useImperativeHandle(ref, () => handle, []);

  // Runs after the mount as well as after a change, so the host also hears the initial state.
  useEffect(() => {
    onEditingStateChange?.(editing.editing, editing.dirty);
  }, [onEditingStateChange, editing.editing, editing.dirty]);
  // Tells the host that editing is over when the preview unmounts with a draft open. The cleanup
  // also runs when the callback itself changes: the old one gets (false, false), then the effect
  // above reports the current state to the new one.
  useEffect(() => () => onEditingStateChange?.(false, false), [onEditingStateChange]);

  // The ARIA attributes that use these ids take lists separated by spaces, so a raw space in a key
  // would split one id in two; the key "a b" becomes "a%20b". The tab row gets the same two
  // functions, which keeps its references and the panel's in step.
  const tabId = (key: string) => `${id}-tab-${encodeURIComponent(key)}`;
  const panelId = (key: string) => `${id}-panel-${encodeURIComponent(key)}`;
  // The tab row and the dialogs sit outside the error boundary, so they stay usable when the
  // panel's content throws. The host's attributes are spread before `ref` and `className`, so they
  // can replace the tab index but not those two. While a save is running, the discard dialog is
  // told that nothing would be lost.
  return (
    <PreviewTextsContext value={texts}>
      <div tabIndex={-1} {...attributes} ref={rootRef} className={classNames('kx-file-preview', className)}>
        <PreviewTabRow
          tabs={tabs}
          activeKey={tab.key}
          editing={editing.showEditor}
          tabId={tabId}
          panelId={panelId}
          onSelect={selectTab}
        />
        <ErrorBoundary message={renderErrorTexts().content} resetKeys={[contextIdentity]}>
          <PreviewActionScope tab={tab}>
            <div
              role="tabpanel"
              id={panelId(tab.key)}
              aria-labelledby={tabId(tab.key)}
              className={classNames(
                'kx-file-preview__panel',
                tab.kind === 'content' && 'kx-file-preview__panel--content',
              )}
            >
              {tab.kind === 'content' && tab.content}
              {tab.kind !== 'content' && file && (
                <ResourcePanel
                  tab={tab}
                  file={file}
                  levelKey={levelKey}
                  toolbar={combineSwitches(toolbar, tab.toolbar)}
                  view={view}
                  editing={editing}
                  confirmLeave={confirmLeave}
                  onSelectLevel={selectLevel}
                />
              )}
            </div>
          </PreviewActionScope>
        </ErrorBoundary>
        {editing.phase === 'asking-note' && (
          <VersionNoteDialog
            triggerRef={rootRef}
            onClose={() => editing.session.finishVersionNote()}
            onConfirm={(note) => editing.session.finishVersionNote(note)}
          />
        )}
        {discard.open && (
          <AlwaysActiveSurface>
            <DiscardDialog
              triggerRef={rootRef}
              loss={editing.saving ? 'none' : 'changes'}
              onAnswer={discard.answer}
            />
          </AlwaysActiveSurface>
        )}
      </div>
    </PreviewTextsContext>
  );
}

/**
 * Merges the panel's labels into the defaults, then the tab's into that result. The memo compares
 * by identity, so new label objects make a new context value and render every reader of the texts
 * again.
 */
function useMergedTexts(panelLabels?: PreviewLabels, tabLabels?: PreviewLabels) {
  useTranslationRevision();
  const defaults = previewTexts();
  return useMemo(
    () => mergeLocaleCopy(mergeLocaleCopy(defaults, panelLabels), tabLabels),
    [defaults, panelLabels, tabLabels],
  );
}

/**
 * A switch is on unless the panel or the tab sets it to exactly false. With `edit: false` on the
 * panel and `edit: true` on the tab it is off, since a tab can't turn back on what the panel
 * turned off. Without any options all three are on.
 */
function combineSwitches(panel?: PreviewToolbarOptions, tab?: PreviewToolbarOptions) {
  const isOn = (name: keyof PreviewToolbarOptions) => panel?.[name] !== false && tab?.[name] !== false;
  return { viewSwitch: isOn('viewSwitch'), edit: isOn('edit'), copyPath: isOn('copyPath') };
}
