import { useTranslationRevision } from '@ui-base/language/locale-context';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { inheritSpans } from '@workspace-ui/monitoring/data-spans';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useMemo } from 'react';
import type { HitlOptions } from '../compile-card';
import { findUnreceivedResponses } from '../protocol/received-responses';
import { annotateAnswerSummaries } from './answer-summaries';

/**
 * Returns the conversation with a summary in place of each response to cards. Responses that the bot never received
 * are left out, since their card is still open, except for the last one if `isSent`.
 */
export function useSummarizedMessages(
  messages: readonly HalvetBotMessage[],
  isSent: boolean,
  hitl: HitlOptions | undefined,
) {
  const revision = useTranslationRevision();
  const frame = useMonitoringFrame();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the summaries contain translated texts
  return useMemo(
    () => inheritSpans(frame, annotateAnswerSummaries(withoutUnreceived(messages, isSent), hitl), messages),
    [messages, isSent, hitl, frame, revision],
  );
}

function withoutUnreceived(messages: readonly HalvetBotMessage[], isSent: boolean) {
  const unreceived = new Set(findUnreceivedResponses(messages));
  const lastUser = messages.findLast(({ role }) => role === 'user');
  if (isSent && lastUser) unreceived.delete(lastUser);
  return unreceived.size > 0 ? messages.filter((message) => !unreceived.has(message)) : messages;
}
