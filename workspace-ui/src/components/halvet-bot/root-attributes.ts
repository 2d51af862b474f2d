/*
 * Splits one props object in two by name: a key found in the table belongs to the panel and is
 * dropped, and what is left goes to the root div.
 */
import type { HTMLAttributes } from 'react';
import type { HalvetBotProps } from './halvet-bot-props';

/**
 * The panel has an `onCopy` of its own, so the DOM one is left out here. That also makes the table
 * require an `onCopy` entry, which keeps the handler off the div.
 */
type RootAttributes = Omit<HTMLAttributes<HTMLDivElement>, 'onCopy'>;

/** The compiler asks for an entry here for every prop of the panel's own. */
const PANEL_PROPS: Record<Exclude<keyof HalvetBotProps, keyof RootAttributes>, true> = {
  accept: true,
  attachments: true,
  canSendWhileStreaming: true,
  composer: true,
  composerActions: true,
  composerRef: true,
  debugContext: true,
  draft: true,
  emptyState: true,
  footer: true,
  header: true,
  headerActions: true,
  interaction: true,
  interactionSlot: true,
  isAvailable: true,
  isSending: true,
  isSubmitting: true,
  labels: true,
  listKey: true,
  locale: true,
  messageList: true,
  messages: true,
  onAttachmentRemove: true,
  onCancel: true,
  onCopy: true,
  onDraftChange: true,
  onFilesAdded: true,
  onMessageAction: true,
  onOpenUri: true,
  onQuickInputSelect: true,
  onSend: true,
  quickInputs: true,
  references: true,
  renderQuickInputTooltip: true,
  sessions: true,
  slots: true,
  streaming: true,
  unavailableMessage: true,
};

/** Returns the props that are meant for the root element. */
export function rootAttributes(props: HalvetBotProps): RootAttributes {
  return Object.fromEntries(Object.entries(props).filter(([name]) => !Object.hasOwn(PANEL_PROPS, name)));
}
