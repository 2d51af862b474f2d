/*
 * Shows either the skeleton or an error with a retry button, chosen by `loading` alone. The
 * skeleton is hidden from assistive technology, so a visually hidden status label beside it
 * announces the loading.
 */
import '@ui-base/theme/visually-hidden.css';
import { Button } from '@ui-base/controls/primitives/button';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { translate } from '@workspace-ui/i18n/translate';
import { AgentConnectSkeleton, type AgentConnectSkeletonProps } from './agent-connect-skeleton';

/**
 * The inherited props shape the skeleton, and `embedded` also decides about the canvas class of
 * the wrapper.
 */
interface AgentConnectStatusViewProps extends AgentConnectSkeletonProps {
  loading: boolean;
  onRetry?(): void;
}

/** Stands in for the guides while the catalog loads, or after it has failed to. */
export function AgentConnectStatusView({ loading, embedded, tabId, onRetry }: AgentConnectStatusViewProps) {
  // `AgentConnectTabs` sets the canvas class on its own root. A status view placed inside it
  // should be `embedded`, so that the canvas is not applied twice.
  return (
    <div className={embedded ? undefined : 'kx-agent-connect__canvas'}>
      {loading ? (
        <>
          <span className="kx-agent-connect__loading-label kx-visually-hidden" role="status">
            {translate('loading_agent_access_guide___', '正在加载 Agent 接入指南…')}
          </span>
          <AgentConnectSkeleton embedded={embedded} tabId={tabId} />
        </>
      ) : (
        <div className="kx-agent-connect__load-error">
          <ErrorContent
            title={translate('agent_access_guide_failed_to_load_', 'Agent 接入指南加载失败。')}
            actions={
              <Button size="small" onClick={onRetry}>
                {translate('retry', '重试')}
              </Button>
            }
          />
        </div>
      )}
    </div>
  );
}
