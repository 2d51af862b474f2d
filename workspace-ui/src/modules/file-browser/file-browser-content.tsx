/*
 * Lays out the file tree beside a preview and joins the hooks that drive them. The leave check and
 * the current URI come first, because the browser state is built from both, and the opening of
 * resources builds on that state in turn. The tree and the preview share this one state object,
 * while the preview and the search dialog ask for other resources through the local `open`. A host
 * steers the same functions through its `ref`, and learns of preview errors through a callback.
 */
import './file-browser.css';
import { elementAttributes } from '@ui-base/controls/element-attributes';
import { useTranslationRevision, useUiLocale } from '@ui-base/language/locale-context';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { useExposureRef } from '@workspace-ui/analytics/use-exposure-event';
import { FileBrowserActionBar } from '@workspace-ui/components/file-browser-action-bar/file-browser-action-bar';
import type { FilePreviewHandle } from '@workspace-ui/components/file-preview/model/preview-tab';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef } from 'react';
import { PreviewPaneFrame } from './preview/preview-pane-frame';
import { SearchDialog } from './search/search-dialog';
import { ResizableTreePane } from './shell/resizable-tree-pane';
import { TreePane } from './shell/tree-pane';
import { useBrowserLayout } from './shell/use-browser-layout';
import { useSearchDialogState } from './shell/use-search-dialog-state';
import type { FileBrowserProps } from './state/file-browser-props';
import type { FileBrowserState, LeaveAnswer, OpenResourceOptions } from './state/file-browser-state';
import { useCurrentUri } from './state/use-current-uri';
import { useFileBrowserState } from './state/use-file-browser-state';
import { useMoveFollowing } from './state/use-move-following';
import { usePackFileChooser } from './state/use-pack-file-chooser';
import { useResourceOpening } from './state/use-resource-opening';
import { mergeBrowserLabels } from './texts/browser-labels';

/** The tree column, the preview pane and the browser's dialogs. */
export function FileBrowserContent(props: FileBrowserProps) {
  const { ref, rootUri = ROOT_URI, readOnly = false, labels, className } = props;
  const locale = useUiLocale();
  const revision = useTranslationRevision();
  const requestOptions = useRequestOptions(props.requestOptions);
  const { rootRef, stacked, divider, layoutStyle, resize } = useBrowserLayout(locale);
  // The root element takes this ref alone, so `rootRef`, which the layout, the search and the pack
  // chooser work with, has to be filled through it.
  const exposureRef = useExposureRef('file_browser_show', rootRef);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts change with the revision
  const text = useMemo(() => mergeBrowserLabels(labels, stacked), [labels, stacked, revision]);
  const search = useSearchDialogState(rootRef);
  // Has to precede the browser state, which takes `confirmLeave`. The check reads `previewRef`
  // when it is called, so it doesn't matter that the preview pane fills the ref later.
  const { previewRef, confirmLeave } = useLeaveCheck(props.confirmResourceLeave);
  const { currentUri, changeUri, takeEcho } = useCurrentUri(props);
  const browser = useFileBrowserState(props, {
    rootUri,
    currentUri,
    text,
    requestOptions,
    confirmLeave,
    changeUri,
  });
  // `takeEcho` links this hook with `useCurrentUri`: a URI that the host merely hands back after a
  // report must not be treated as a navigation of its own, which would reveal the node in the
  // tree.
  const { openResource, treeRef, scrollRef } = useResourceOpening(props, browser, rootUri, takeEcho);
  const { choosePackFile, dialog: packDialog } = usePackFileChooser(
    browser.permissions.checkWrite,
    text,
    rootRef,
  );
  const followMove = useMoveFollowing(browser);
  const { refresh } = browser.actions;

  // Hosts get `openResource` itself, so a failure rejects their promise, unlike with the local
  // `open` below. A function that the handle exposes must also be in the dependency list, or the
  // host would go on calling an outdated one.
  useImperativeHandle(ref, () => ({ openResource, choosePackFile, confirmLeave, followMove, refresh }), [
    openResource,
    choosePackFile,
    confirmLeave,
    followMove,
    refresh,
  ]);
  usePreviewErrorReport(browser, props.onPreviewError);

  // A listing that fails on the way shows in the tree.
  const open = (uri: string, options?: OpenResourceOptions) =>
    void openResource(uri, options).catch(() => {});

  // The drawer and the dialogs are siblings of the root element, so pointer and focus events
  // inside them don't reach its `markUsed` handlers. The host's attributes are spread first, so
  // the browser's own ref, class and handlers win, and `layoutStyle` wins over the host's style. A
  // new `search.session` remounts the search dialog and so drops the state it held.
  return (
    <>
      <div
        {...elementAttributes(props)}
        ref={exposureRef}
        className={classNames('kx-file-browser', stacked && 'kx-file-browser--stacked', className)}
        style={{ ...props.style, ...layoutStyle }}
        tabIndex={-1}
        data-file-keys=""
        onPointerDownCapture={search.markUsed}
        onFocusCapture={search.markUsed}
      >
        <ResizableTreePane divider={divider} resizeLabel={text.resizeTree} onResize={resize}>
          <TreePane
            browser={browser}
            rootUri={rootUri}
            text={text}
            dashboardLabels={labels?.dashboard}
            footer={props.treeFooter ?? props.slots?.treeFooter}
            advancedOpen={search.advanced}
            treeRef={treeRef}
            scrollRef={scrollRef}
            getRowAttributes={props.getTreeRowAttributes}
            onSearch={search.show}
            onAdvanced={search.showAdvanced}
            actionBar={
              <FileBrowserActionBar
                className="kx-file-browser__entries"
                labels={labels?.actionBar}
                agentConnect={props.agentConnect}
                agentConnectOpen={props.agentConnectOpen}
                renderImportResources={props.renderImportResources}
                onAgentConnectOpenChange={props.onAgentConnectOpenChange}
                onConnectAgent={props.onConnectAgent}
                onConnectAgentIntent={props.onConnectAgentIntent}
                onImportResources={props.onImportResources}
              />
            }
          />
        </ResizableTreePane>
        <PreviewPaneFrame
          browser={browser}
          rootUri={rootUri}
          text={text}
          readOnly={readOnly}
          requestOptions={requestOptions}
          previewRef={previewRef}
          previewActions={props.previewActions}
          previewSlots={props.previewSlots}
          canEditCompileSkill={props.canEditCompileSkill}
          onEditingStateChange={props.onEditingStateChange}
          onOpenResource={open}
        />
      </div>
      {browser.permissions.drawer}
      {packDialog}
      <SearchDialog
        key={search.session}
        open={search.open}
        rootUri={rootUri}
        triggerRef={rootRef}
        text={text}
        requestOptions={requestOptions}
        advancedOpen={search.advanced}
        onToggleAdvanced={search.setAdvanced}
        onOpenResource={open}
        onClose={search.close}
      />
    </>
  );
}

/** Asks the preview about its draft, and then the host. */
function useLeaveCheck(confirmResourceLeave: FileBrowserProps['confirmResourceLeave']) {
  // Null as long as no preview is mounted, which counts as having no draft to ask about.
  const previewRef = useRef<FilePreviewHandle>(null);
  // A refusal by the preview is final: with `false` from it the host isn't asked at all. With
  // `true`, or without a preview, the host's answer decides, and a host that gives no callback
  // agrees.
  const confirmLeave = useStableCallback((isAgreed?: boolean): LeaveAnswer => {
    const askHost = (mayLeave: boolean) => mayLeave && (confirmResourceLeave?.() ?? true);
    const answer = previewRef.current?.confirmLeave(isAgreed) ?? true;
    // Two plain booleans give a plain boolean, so a caller can go on at once. A promise from
    // either side makes the whole answer a promise.
    return typeof answer === 'boolean' ? askHost(answer) : answer.then(askHost);
  });
  return { previewRef, confirmLeave };
}

/**
 * Tells the host about a preview error when the error or the current URI changes, not on each
 * render.
 */
function usePreviewErrorReport(
  { currentUri, previewError }: FileBrowserState,
  report: FileBrowserProps['onPreviewError'],
) {
  // An effect event sees the latest `report` without being a dependency. A host that passes a new
  // inline callback on each render therefore doesn't get the same error again.
  const announce = useEffectEvent((uri: string, error: Error) => report?.(uri, error));
  useEffect(() => {
    // Both are needed: without a current URI there is nothing to attribute the error to.
    if (currentUri && previewError) announce(currentUri, previewError);
  }, [currentUri, previewError]);
}
