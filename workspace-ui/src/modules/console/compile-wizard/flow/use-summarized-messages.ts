import { useTranslationRevision } from '@ui-base/language/locale-context';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { inheritSpans } from '@workspace-ui/monitoring/data-spans';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useMemo } from 'react';
import type { HitlOptions } from '../compile-card';
import { annotateAnswerSummaries } from './answer-summaries';

export function useSummarizedMessages(messages: readonly HalvetBotMessage[], hitl: HitlOptions | undefined) {
  const revision = useTranslationRevision();
  const frame = useMonitoringFrame();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the summaries contain translated texts
  return useMemo(
    () => inheritSpans(frame, annotateAnswerSummaries(messages, hitl), messages),
    [messages, hitl, frame, revision],
  );
}
