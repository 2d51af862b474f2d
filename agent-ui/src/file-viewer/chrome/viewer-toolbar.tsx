/*
 * Lays out the viewer's controls in three groups: view modes at the start, page and zoom in the
 * centre, tools and window actions at the end. What can be operated comes from the snapshot's
 * `handle`, and what is displayed comes mostly from its `viewerState`. Clicks go straight to the
 * handle, the search or the callbacks, and the new state returns with a later snapshot. The
 * selection tool is the exception, because the toolbar itself reports its state to the session.
 */
import './viewer-toolbar.css';
import { Button } from '@ui-base/controls/primitives/button';
import { useRef } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerTranslator } from '../config/viewer-labels';
import type { PreviewSession, PreviewSnapshot } from '../lifecycle/preview-session';
import type { ToolbarCapabilities } from '../viewer-props';
import { PageControls } from './page-controls';
import { ToolbarButton } from './toolbar-button';
import { useToolbarLayout } from './use-toolbar-layout';
import type { ViewerSearch } from './use-viewer-search';
import { type ViewModeControl, ViewModeToggle } from './view-mode-toggle';
import { DownloadIcon, ExpandIcon, ResetIcon, SearchIcon, ShrinkIcon } from './viewer-icons';
import { ZoomControls } from './zoom-controls';

interface ViewerToolbarProps {
  session: PreviewSession;
  snapshot: PreviewSnapshot;
  /**
   * Switches off single controls, but cannot add one that the handle lacks. The selection tool and
   * the view modes do not depend on it.
   */
  capabilities: ToolbarCapabilities;
  modes: ViewModeControl;
  search: ViewerSearch;
  /**
   * The toolbar only displays this state and asks for the change; it keeps no fullscreen state of
   * its own.
   */
  fullscreen: { isFullscreen: boolean; toggle(): void };
  /**
   * When it is absent, the download button is missing even if the capabilities allow it.
   */
  download: ((reason: string) => void) | undefined;
  translate: ViewerTranslator;
}

/** Shows a control only if the capabilities allow it and the viewer's handle supports it. */
export function ViewerToolbar({
  session,
  snapshot,
  capabilities,
  modes,
  search,
  fullscreen,
  download,
  translate,
}: ViewerToolbarProps) {
  const prefix = useViewerPrefix();
  const toolbarRef = useRef<HTMLDivElement>(null);
  // The hook measures the first three children of the toolbar, so the three groups below must keep
  // their order and be rendered even when they are empty.
  const layout = useToolbarLayout(toolbarRef);

  const { handle, viewerState } = snapshot;
  // Undefined both when the control is switched off and when no handle exists yet, so the markup
  // below needs one check for either case.
  const page = capabilities.page ? handle?.page : undefined;
  const zoom = capabilities.zoom ? handle?.zoom : undefined;
  const selectionTool = handle?.selectionTool;
  // The session's state wins. Before one has been reported, the tool is asked directly, and if it
  // cannot tell, the button is shown enabled, not pressed and with the translated label.
  const toolState = viewerState.selectionTool ?? selectionTool?.getState?.();
  const { isFullscreen } = fullscreen;

  // The state is read after the toggle, so it describes the result of the click.
  function toggleSelectionTool(): void {
    selectionTool?.toggle();
    const state = selectionTool?.getState?.();
    // Without this report the button would go on showing the earlier state from the snapshot,
    // which takes precedence over the tool's own. A tool without `getState` has nothing to report.
    if (state) session.onViewerStateChange({ selectionTool: state });
  }

  // The `data-layout` attribute carries the measured arrangement to the style sheet. The page and
  // zoom divider appears only between two controls, and the mode toggle only when there is a
  // choice.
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
        {capabilities.search && search.search && (
          <ToolbarButton
            className={`${prefix}__search-trigger ${search.isOpen ? `${prefix}__search-trigger--active` : ''}`}
            label={translate('toolbar.search')}
            aria-expanded={search.isOpen}
            onClick={search.isOpen ? search.close : search.open}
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
    </div>
  );
}
