/*
 * Offers a button that connects an agent and one that imports resources, each shown only when the
 * host gives it something to do. A click is reported to analytics first and then handed to the
 * host's callback. With `agentConnect`, the connect button also opens a lazily loaded drawer,
 * whose open state belongs to the host or, failing that, to this component. Both ways of changing
 * that state, the button and the drawer's `onClose`, go through `setOpen`.
 */
import './file-browser-action-bar.css';
import { type ElementAttributes, elementAttributes } from '@ui-base/controls/element-attributes';
import type { TriggerElement } from '@ui-base/controls/floating/use-trigger';
import { Button } from '@ui-base/controls/primitives/button';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import type { AgentConnectProps } from '@workspace-ui/components/agent-connect/agent-connect-props';
import { type LocaleCopyOverrides, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { ConnectAgentIcon, ImportIcon } from '@workspace-ui/icons/interface-icons';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { type ReactNode, useId, useState } from 'react';
import { type ActionBarLabels, actionBarLabels } from './action-bar-labels';

export interface ActionBarEntries {
  /** The props of the connect guides. When they are given, the connect button opens the guides in a drawer. */
  agentConnect?: AgentConnectProps;
  /**
   * When this is given, it decides whether the drawer is open, and the host must answer
   * `onAgentConnectOpenChange` by updating it.
   */
  agentConnectOpen?: boolean;
  onAgentConnectOpenChange?(open: boolean): void;
  /**
   * Runs on each click, also when the drawer opens. Given without `agentConnect`, it leaves a
   * plain button with no dialog attributes.
   */
  onConnectAgent?(): void;
  /** Called when the pointer or the focus reaches the connect button, so that the host can load its guide. */
  onConnectAgentIntent?(): void;
  onImportResources?(): void;
  /** Wraps the import button, for instance in a menu. */
  renderImportResources?(trigger: TriggerElement): ReactNode;
}

export interface FileBrowserActionBarProps extends ActionBarEntries, ElementAttributes {
  locale?: UiLocale;
  labels?: LocaleCopyOverrides<ActionBarLabels>;
  className?: string;
}

const ACTION_CLASS = 'kx-file-browser-action-bar__action kx-inline-button';

/**
 * The dynamic import keeps the drawer's code out of the bar's own bundle until it is needed, and a
 * module constant gives the loader the same identity on every render.
 */
const loadDrawer = () => import('./agent-connect-drawer');

/** The two ways to bring context in: connecting an agent, and importing resources. */
export const FileBrowserActionBar = withMonitoring(function FileBrowserActionBar(
  props: FileBrowserActionBarProps,
) {
  const { agentConnect, onConnectAgent, onImportResources, renderImportResources, className } = props;
  const locale = useUiLocale(props.locale);
  const labels = mergeLocaleCopy(actionBarLabels(), props.labels);
  const emit = useEmitEvent();
  const connectRef = useExposureEvent('file_browser_connect_agent_show');
  const importRef = useExposureEvent('file_browser_import_resources_show');
  // Links the button's `aria-controls` to the drawer, and stays distinct when several bars are on
  // one page.
  const drawerId = useId();
  const [ownOpen, setOwnOpen] = useState(false);
  const isOpen = props.agentConnectOpen ?? ownOpen;

  const setOpen = (open: boolean) => {
    // A repeated request is dropped here, so a click on the connect button while the drawer is
    // open doesn't notify the host again.
    if (open === isOpen) return;
    // The own state follows even when the host controls the drawer; `agentConnectOpen` hides it as
    // long as it is given.
    setOwnOpen(open);
    props.onAgentConnectOpenChange?.(open);
  };
  const connect = () => {
    emit('file_browser_connect_agent_click');
    if (agentConnect) setOpen(true);
    onConnectAgent?.();
  };
  const startImport = () => {
    emit('file_browser_import_resources_click');
    onImportResources?.();
  };

  // The click handler and the exposure ref sit on the button itself, so they still apply when
  // `renderImportResources` wraps it, provided the host renders the trigger it is handed.
  const importButton = (
    <Button
      ref={importRef}
      variant="text"
      className={ACTION_CLASS}
      title={labels.importResources}
      onClick={startImport}
    >
      <span className="kx-file-browser-action-bar__icon">
        <ImportIcon width={16} height={16} />
      </span>
      <span className="kx-file-browser-action-bar__label">{labels.importResources}</span>
    </Button>
  );
  // The host's renderer takes precedence and works without `onImportResources`. With neither, the
  // entry is undefined.
  const importEntry = renderImportResources
    ? renderImportResources(importButton)
    : onImportResources && importButton;
  // React draws nothing for null, false or true, and a renderer may return any of them. `Boolean`
  // rules out the first two and the comparison rules out true, so no empty slot or stray divider
  // appears.
  const canImport = Boolean(importEntry) && importEntry !== true;
  const canConnect = Boolean(agentConnect ?? onConnectAgent);
  // This must stay below the hooks, which have to run in the same order on each render.
  if (!canConnect && !canImport) return null;

  return (
    <div
      {...elementAttributes(props)}
      lang={locale}
      className={classNames('kx-file-browser-action-bar', className)}
    >
      {canConnect && (
        <Button
          ref={connectRef}
          variant="text"
          className={ACTION_CLASS}
          title={labels.connectAgent}
          data-onboarding="connect-agent"
          aria-haspopup={agentConnect ? 'dialog' : undefined}
          aria-controls={agentConnect ? drawerId : undefined}
          aria-expanded={agentConnect ? isOpen : undefined}
          onPointerEnter={props.onConnectAgentIntent}
          onFocus={props.onConnectAgentIntent}
          onClick={connect}
        >
          <span className="kx-file-browser-action-bar__icon">
            <ConnectAgentIcon width={16} height={16} />
          </span>
          <span className="kx-file-browser-action-bar__label">{labels.connectAgent}</span>
        </Button>
      )}
      {canConnect && canImport && <span className="kx-file-browser-action-bar__divider" aria-hidden="true" />}
      {canImport && <span className="kx-file-browser-action-bar__import-slot">{importEntry}</span>}
      {agentConnect && (
        <LazyComponent
          load={loadDrawer}
          contentProps={{
            id: drawerId,
            open: isOpen,
            labels,
            agentConnect,
            onClose: () => setOpen(false),
          }}
        />
      )}
    </div>
  );
}, 'FileBrowserActionBar');
