import type { HalvetBotMessage } from './bot-message';

/** The identifiers that go into the diagnostic record of a message. */
export interface BotDebugContext {
  sessionId?: string;
  agentId?: string;
  agentSessionId?: string;
  workspaceId?: string;
  accountId?: string;
  userId?: string;
  mode?: string;
}

interface MessageDebugInput {
  message: HalvetBotMessage;
  messages: readonly HalvetBotMessage[];
  context?: BotDebugContext;
  isStreaming: boolean;
}

export function withSessionId(
  context: BotDebugContext | undefined,
  sessionId: string | undefined,
): BotDebugContext {
  return { ...context, sessionId: sessionId ?? context?.sessionId };
}

/** Returns the diagnostic record of a message. It holds identifiers and times, and no content. */
export function buildMessageDebugJson({
  message,
  messages,
  context = {},
  isStreaming,
}: MessageDebugInput): string {
  const isUser = message.role === 'user';
  const record = {
    type: isUser ? 'halvetbot_loaded_session_debug' : 'halvetbot_message_debug',
    captured_at: new Date().toISOString(),
    timezone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    session: {
      session_id: context.sessionId,
      agent_id: context.agentId,
      agent_session_id: context.agentSessionId,
      workspace_id: context.workspaceId,
      account_id: context.accountId,
      user_id: context.userId,
      mode: context.mode,
      is_streaming: isStreaming,
    },
    message: messageRecord(message),
    ...(isUser && { scope: 'loaded_messages', messages: messages.map(messageRecord) }),
  };
  return JSON.stringify(record, null, 2);
}

function messageRecord(message: HalvetBotMessage) {
  return {
    message_id: message.id,
    turn_id: message.turnId,
    role: message.role,
    created_at: message.createdAt,
    is_streaming: message.streaming ?? false,
    interrupted: message.interrupted ?? false,
  };
}
