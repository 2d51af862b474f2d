/*
 * Shows the guides for connecting an agent, once with the built-in catalog and once from the
 * action bar. The loading and failed examples hand a fixed state straight to the view, so they
 * stay as they are for as long as one looks.
 */
import { startSettings } from '@renderer/platform/start-settings';
import { AgentConnect } from '@workspace-ui/components/agent-connect/agent-connect';
import { AgentConnectView } from '@workspace-ui/components/agent-connect/view/agent-connect-view';
import { FileBrowserActionBar } from '@workspace-ui/components/file-browser-action-bar/file-browser-action-bar';
import type { Family } from '../family';

/**
 * A copy, so that emptying the list of origins leaves the shared start settings as they were.
 */
const product = { ...startSettings.product, documentationOrigins: [] };
const apiKey = 'kx-gallery-not-a-real-key';

export default {
  title: 'Connect guides',
  examples: {
    'Built-in catalog': () => (
      <div style={{ width: '100%', height: 640, overflowY: 'auto' }}>
        <AgentConnect product={product} apiKey={apiKey} agreementUrl={product.userAgreementUrl} />
      </div>
    ),
    "In the action bar's drawer": () => <FileBrowserActionBar agentConnect={{ product, apiKey }} />,
    Loading: () => (
      <AgentConnectView
        product={product}
        apiKey={apiKey}
        state={{ status: 'loading' }}
        style={{ width: '100%' }}
      />
    ),
    Failed: () => (
      <AgentConnectView
        product={product}
        apiKey={apiKey}
        state={{ status: 'failed' }}
        style={{ width: '100%' }}
      />
    ),
  },
} satisfies Family;
