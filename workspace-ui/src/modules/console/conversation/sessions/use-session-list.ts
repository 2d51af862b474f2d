import { useObservable } from '@ui-base/state/use-observable';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useEffect, useMemo } from 'react';
import type { ConversationOptions } from '../../options/chat-options';
import { useHalvetBotService } from '../service/use-halvet-bot-service';
import { SessionListStore } from './session-list-store';

export function useSessionList({ service, enabled, scopeKey, requestOptions }: ConversationOptions) {
  const { service: native, signal } = useHalvetBotService(requestOptions, scopeKey);
  const monitoring = useMonitoringFrame();
  const store = useMemo(
    () =>
      new SessionListStore(service ?? native, {
        signal,
        monitoring,
        fallbackRename: native.patchSessionTitle,
      }),
    [service, native, signal, monitoring],
  );
  useEffect(() => (enabled ? store.start() : undefined), [store, enabled]);

  const list = useObservable(store);
  const rename = list.sessions.some(({ canRename }) => canRename) ? store.rename : undefined;
  return { ...list, refresh: store.refresh, create: store.create, remove: store.remove, rename };
}
