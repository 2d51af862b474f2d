/*
 * Chooses between the guides, a loading note and a message, depending on how far the connection's
 * context has come. The guides are loaded on demand once there is a context to fill them with.
 */
import { pickText } from '@renderer/language/pick-text';
import { startSettings } from '@renderer/platform/start-settings';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { loadAgentConnect } from '@workspace-ui/components/agent-connect/load-agent-connect';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { Alert } from 'antd';
import type { ConnectContextState } from './use-connect-context';

interface CustomAgentGuidesProps {
  connect: ConnectContextState;
  language: InterfaceLanguage;
}

/** The dialog's second tab: the MCP, CLI, API and SDK guides, filled in for the active connection. */
export function CustomAgentGuides({ connect: { context, error }, language }: CustomAgentGuidesProps) {
  // A context wins over an error, so the guides stay up if both are set.
  if (context) {
    return (
      <LazyComponent
        load={loadAgentConnect}
        fallback={<LoadingNote />}
        contentProps={{
          product: startSettings.product,
          activeTabId: 'custom',
          apiKey: context.apiKey,
          baseUrl: context.baseUrl,
          showOverseasTag: true,
        }}
      />
    );
  }
  // Undefined for both means the request hasn't been answered yet. A null context is an answer,
  // namely that there is no connection, and goes on to the message below.
  if (context === undefined && error === undefined) return <LoadingNote />;
  const signIn = pickText(
    language,
    '请先完成账号登录或连接 API Key，即可加载对应空间的 SDK 与 CLI 接入示例。',
    'Sign in or connect with an API Key first to load SDK and CLI setup examples for this workspace.',
  );
  // Without an error the sign-in hint appears as information. An empty error string is treated the
  // same way, by type and by text.
  return (
    <div className="kx-connect-agent__notice">
      <Alert type={error ? 'error' : 'info'} title={error || signIn} showIcon />
    </div>
  );
}
