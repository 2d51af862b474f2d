import { toError } from '@shared/thrown-values';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { beginMonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import { type HalvetBotService, type HistoryPatch, serviceWithin } from '../../options/bot-service';
import { isSameMessage, timeOf } from '../service/stored-messages';
import type { ChatContext } from './chat-context';
import type { SessionSaveQueue } from './session-save-queue';

const SAVE_WAIT_MS = 3000;

/** Loads a session's messages. Those that its queue can't save for now are added to what the server has. */
export async function loadConversationHistory(
  chat: ChatContext,
  sessionId: string,
  findSaves: () => Promise<SessionSaveQueue | undefined>,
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
    const saves = await findSaves();
    if (saves) await Promise.race([saves.run(), new Promise((resolve) => setTimeout(resolve, SAVE_WAIT_MS))]);
    signal.throwIfAborted();
    const reader = serviceWithin(service, operation?.span);
    for await (const patch of historyPatches(reader, sessionId, saves, signal)) {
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
  saves: SessionSaveQueue | undefined,
  signal: AbortSignal,
): AsyncGenerator<HistoryPatch> {
  if (service.watchMessages) return yield* service.watchMessages(id, signal);
  const { refused = [], waiting = [] } = saves ?? {};
  const stored = await service.loadMessages(id, signal);
  const messages = withUnsaved(stored, refused, waiting);
  yield { messages: messages.map((message) => ({ ...message, restored: true })), status: 'idle' };
}

/** The refused messages go where they were said, and the waiting ones to the end. */
function withUnsaved(
  stored: readonly HalvetBotMessage[],
  refused: readonly HalvetBotMessage[],
  waiting: readonly HalvetBotMessage[],
): readonly HalvetBotMessage[] {
  const messages = [...stored];
  for (const message of refused) {
    const next = messages.findIndex((each) => timeOf(each) > timeOf(message));
    messages.splice(next < 0 ? messages.length : next, 0, message);
  }
  // A message whose save is still unanswered may have arrived.
  return [...messages, ...waiting.filter((message) => !stored.some((each) => isSameMessage(each, message)))];
}
