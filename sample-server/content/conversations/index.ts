/*
 * Joins the four groups into one flat list, ordered by group and not by time.
 */
import { consoleConversations } from './console';
import type { Conversation } from './conversation';
import { operationsConversations } from './operations';
import { paymentConversations } from './payments';
import { pierReview } from './pier-review';

export const CONVERSATIONS: Conversation[] = [
  ...paymentConversations,
  ...consoleConversations,
  ...operationsConversations,
  ...pierReview,
];
