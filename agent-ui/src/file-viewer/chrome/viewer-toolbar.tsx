import './viewer-toolbar.css';
import { Button } from '@ui-base/controls/primitives/button';
import { type RefObject, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerTranslator } from '../config/viewer-labels';
import type { PreviewSession, PreviewSnapshot } from '../lifecycle/preview-session';
import type { ToolbarCapabilities } from '../viewer-props';
import { PageControls } from './page-controls';
import { SearchPanel } from './search-panel';
import { ToolbarButton } from './toolbar-button';
import { useSearchKeys } from './use-search-keys';
import { useToolbarLayout } from './use-toolbar-layout';
import { type ViewModeControl, ViewModeToggle } from './view-mode-toggle';
import { DownloadIcon, ExpandIcon, ResetIcon, SearchIcon, ShrinkIcon } from './viewer-icons';
import { ZoomControls } from './zoom-controls';

interface ViewerToolbarProps {
  rootRef: RefObject<HTMLElement | null>;
  session: PreviewSession;
  snapshot: PreviewSnapshot;
  capabilities: ToolbarCapabilities;
  modes: ViewModeControl;
  fullscreen: { isFullscreen: boolean; toggle(): void };
  download: ((reason: string) => void) | undefined;
  translate: ViewerTranslator;
}

/** Shows a control only if the capabilities allow it and the viewer's handle supports it. */
export function ViewerToolbar({
  rootRef,
  session,
  snapshot,
  capabilities,
  modes,
  fullscreen,
  download,
  translate,
}: ViewerToolbarProps) {
  const prefix = useViewerPrefix();
  const toolbarRef = useRef<HTMLDivElement>(null);
  const inputRef = useRef<HTMLInputElement>(null);
  const layout = useToolbarLayout(toolbarRef);
  const [isSearchOpen, setSearchOpen] = useState(false);

  const { handle, viewerState, searchQuery } = snapshot;
  const page = capabilities.page ? handle?.page : undefined;
  const zoom = capabilities.zoom ? handle?.zoom : undefined;
  const search = capabilities.search ? handle?.search : undefined;
  const selectionTool = handle?.selectionTool;
  const toolState = viewerState.selectionTool ?? selectionTool?.getState?.();
  const { isFullscreen } = fullscreen;

  function openSearch(): void {
    flushSync(() => setSearchOpen(true));
    inputRef.current?.focus();
    inputRef.current?.select();
  }

  function closeSearch(): void {
    setSearchOpen(false);
    session.setSearchQuery('');
    search?.clear();
    rootRef.current?.focus({ preventScroll: true });
  }

  function toggleSelectionTool(): void {
    selectionTool?.toggle();
    const state = selectionTool?.getState?.();
    if (state) session.onViewerStateChange({ selectionTool: state });
  }

  useSearchKeys({
    rootRef,
    enabled: search !== undefined,
    isOpen: isSearchOpen,
    open: openSearch,
    close: closeSearch,
  });

  return (
    <div ref={toolbarRef} className={`${prefix}__toolbar`} data-layout={layout}>
      <div className={`${prefix}__group ${prefix}__toolbar-start`}>
        {modes.available.length > 1 && <ViewModeToggle modes={modes} />}
      </div>
      <div className={`${prefix}__group ${prefix}__toolbar-center`}>
        {page && <PageControls state={viewerState.page} goTo={(number) => page.goTo(number)} />}
        {page && zoom && <span className={`${prefix}__toolbar-divider`} />}
        {zoom && <ZoomControls zoom={zoom} state={viewerState.zoom} translate={translate} />}
      </div>
      <div className={`${prefix}__group ${prefix}__toolbar-end`}>
        {selectionTool && (
          <Button
            size="small"
            variant={toolState?.active ? 'primary' : 'secondary'}
            aria-pressed={toolState?.active ?? false}
            disabled={toolState?.enabled === false}
            onClick={toggleSelectionTool}
          >
            {toolState?.label ?? translate('toolbar.selectionTool')}
          </Button>
        )}
        {zoom && (
          <ToolbarButton label={translate('toolbar.resetZoom')} onClick={() => zoom.reset()}>
            <ResetIcon />
          </ToolbarButton>
        )}
        {search && (
          <ToolbarButton
            className={`${prefix}__search-trigger ${isSearchOpen ? `${prefix}__search-trigger--active` : ''}`}
            label={translate('toolbar.search')}
            aria-expanded={isSearchOpen}
            onClick={isSearchOpen ? closeSearch : openSearch}
          >
            <SearchIcon />
          </ToolbarButton>
        )}
        {capabilities.download && download && (
          <ToolbarButton label={translate('toolbar.download')} onClick={() => download('unsupported')}>
            <DownloadIcon />
          </ToolbarButton>
        )}
        {capabilities.fullscreen && (
          <ToolbarButton
            label={translate(isFullscreen ? 'toolbar.exitFullscreen' : 'toolbar.enterFullscreen')}
            tooltip={translate(isFullscreen ? 'toolbar.exitFullscreen' : 'toolbar.fullscreen')}
            aria-pressed={isFullscreen}
            onClick={fullscreen.toggle}
          >
            {isFullscreen ? <ShrinkIcon /> : <ExpandIcon />}
          </ToolbarButton>
        )}
      </div>
      {search && isSearchOpen && (
        <SearchPanel
          search={search}
          state={viewerState.search}
          query={searchQuery}
          inputRef={inputRef}
          translate={translate}
          onQueryChange={session.setSearchQuery}
          onClose={closeSearch}
        />
      )}
    </div>
  );
}
