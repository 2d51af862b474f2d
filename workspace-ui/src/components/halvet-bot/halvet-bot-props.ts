import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { HTMLAttributes, ReactNode, RefObject } from 'react';
import type { InteractionProps } from './cards/interaction-props';
import type { HalvetBotComposerHandle, SharedComposerProps } from './composer/composer-props';
import type { HalvetBotMessage, StreamingTurn } from './model/bot-message';
import type { BotDebugContext } from './model/message-debug';
import type { SessionHeaderModel } from './sessions/session-header-model';

/** Other attributes go to the root element. Children replace the whole layout. */
export interface HalvetBotProps extends SharedComposerProps, Omit<HTMLAttributes<HTMLDivElement>, 'onCopy'> {
  messages: readonly HalvetBotMessage[];
  streaming?: StreamingTurn;
  /** The identity of the conversation. A change resets the scroll position and the error boundaries. */
  listKey?: string;
  debugContext?: BotDebugContext;
  /** Without it there is no built-in composer. */
  draft?: string;
  composerRef?: RefObject<HalvetBotComposerHandle | null>;
  composerActions?: ReactNode;
  isAvailable?: boolean;
  unavailableMessage?: string;
  sessions?: SessionHeaderModel;
  headerActions?: ReactNode;
  /** The bot's open question. The composer is hidden while there is one. */
  interaction?: InteractionProps;
  /** Null removes the header. */
  header?: ReactNode;
  /** Replaces both the list and the home screen. Null leaves the body empty. */
  messageList?: ReactNode;
  emptyState?: ReactNode;
  footer?: ReactNode;
  interactionSlot?: ReactNode;
  composer?: ReactNode;
  slots?: { errorFallback?: ErrorFallback };
  onDraftChange?(text: string): void;
  /** Replaces the clipboard for messages, session ids and diagnostic records. */
  onCopy?(text: string): unknown;
  onMessageAction?(messageId: string, actionKey: string): void;
}
