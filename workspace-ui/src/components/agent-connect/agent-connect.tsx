/*
 * Connects the shared catalog store for the current language to the view, which receives the load
 * state and a way to retry.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { uiLanguage } from '@ui-base/language/ui-language';
import { useObservable } from '@ui-base/state/use-observable';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import type { AgentConnectProps } from './agent-connect-props';
import { agentConnectCatalogStore } from './catalog/catalog-store';
import { guideAddresses } from './guides/guide-addresses';
import { AgentConnectView } from './view/agent-connect-view';

/** The guides for connecting agents to a server, in the interface's language. */
export const AgentConnect = withMonitoring(function AgentConnect(props: AgentConnectProps) {
  useTranslationRevision();
  const language = uiLanguage();
  // Looking the store up during rendering is fine, since the same address and language give the
  // same instance.
  const store = agentConnectCatalogStore(language, guideAddresses(props.product));
  const state = useObservable(store);
  // These props follow the spread, so a `lang` from the host is overridden.
  return <AgentConnectView {...props} lang={language} state={state} onRetry={store.retry} />;
}, 'AgentConnect');
