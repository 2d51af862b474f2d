import { toError } from '@shared/thrown-values';
import { beginMonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import { type HalvetBotService, type HistoryPatch, serviceWithin } from '../service/bot-service';
import type { ChatContext } from './chat-context';

/** Loads a session's messages once `saves` has resolved, so that those saved a moment ago are read back. */
export async function loadConversationHistory(
  chat: ChatContext,
  sessionId: string,
  saves: Promise<void>,
): Promise<void> {
  const { service, signal, update } = chat;
  const operation = beginMonitoredOperation(chat.monitoring, 'console_session_history_load', signal);
  update({
    status: 'loading',
    historyKey: {},
    responseComplete: undefined,
    restoredResponseComplete: undefined,
    error: undefined,
  });
  try {
    await saves;
    signal.throwIfAborted();
    for await (const patch of historyPatches(serviceWithin(service, operation?.span), sessionId, signal)) {
      signal.throwIfAborted();
      update(patch, operation?.span);
      if (patch.status === 'idle') operation?.ready({ messageCount: chat.getState().messages.length });
    }
  } catch (error) {
    operation?.fail(error, service.within ? 'protocol' : 'host-service', signal);
    update(signal.aborted ? { status: 'idle' } : { status: 'error', error: toError(error) });
  }
}

async function* historyPatches(
  service: HalvetBotService,
  id: string,
  signal: AbortSignal,
): AsyncGenerator<HistoryPatch> {
  if (service.watchMessages) yield* service.watchMessages(id, signal);
  else yield { messages: await service.loadMessages(id, signal), status: 'idle' };
}
