import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';

/** The part of the console's conversation that the wizard reads. */
export interface WizardConversation {
  messages: readonly HalvetBotMessage[];
  status: string;
  /** Absent after a history load. */
  responseComplete?: boolean;
  restoredResponseComplete?: boolean;
  sessionId?: string;
  /** Why the last reply failed. */
  error?: Error;
  tracking: Pick<ReturnType<typeof useTaskTracking>, 'track'>;
  /** Changes whenever the history is loaded again. */
  historyKey?: unknown;
  /** Resolves only when the whole reply has ended. `onDelivered` is called as soon as the bot reacts to the message. */
  send(text: string, onDelivered: () => void): Promise<boolean>;
  /** Stops the running reply. */
  abort(): Promise<void>;
  /** Stops a reply that the server may still be giving after its stream broke off. Never rejects. */
  interruptUnheard(): Promise<void>;
}
