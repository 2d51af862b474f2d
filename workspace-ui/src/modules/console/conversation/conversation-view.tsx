import { useTranslationRevision } from '@ui-base/language/locale-context';
import { SessionActionsHeader } from '@workspace-ui/components/halvet-bot/sessions/session-actions-header';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import type { ConversationViewProps } from '../options/conversation-view-props';
import { ActivationAnnouncement } from './activation/activation-announcement';
import { ActivationPrompt } from './activation/activation-prompt';
import { useActivationStore } from './activation/use-activation-store';
import { ConsoleSkeleton } from './console-skeleton';
import { useConsoleConversation } from './use-console-conversation';

const loadHalvetBot = async () => ({
  default: (await import('@workspace-ui/components/halvet-bot/halvet-bot')).HalvetBot,
});

/** The console's conversation mode: the bot panel, with its session actions in the console's toolbar. */
export function ConversationView({
  host,
  active,
  locale,
  labels,
  toolbarElement,
  panelRef,
  onDisabledChange,
}: ConversationViewProps) {
  useTranslationRevision();
  const { conversation, chatOptions, slots } = host;
  const scopeKey = chatOptions?.scopeKey ?? host.scopeKey;
  const requestOptions = chatOptions?.requestOptions ?? host.requestOptions;

  const activation = useActivationStore(
    chatOptions?.activation,
    scopeKey,
    requestOptions?.signal ?? host.requestOptions?.signal,
  );
  const isReady = activation.state.status === 'ready';
  const isDisabled = activation.state.status === 'disabled';
  useEffect(() => onDisabledChange(isDisabled), [isDisabled, onDisabledChange]);

  const { panel, sessions, headerActions, feedback, leaveConversation } = useConsoleConversation(host, {
    ...chatOptions,
    enabled: isReady && !conversation?.messages && !conversation?.onSend,
    locale: chatOptions?.locale ?? locale,
    scopeKey,
    requestOptions,
  });
  const leave = useEffectEvent(leaveConversation);
  useEffect(() => {
    if (!active) leave();
  }, [active]);

  // The conversation starts in either mode, but the panel and its editor wait until they are first shown.
  const [wasActive, setWasActive] = useState(active);
  if (active && !wasActive) setWasActive(true);

  const panelLocale = conversation?.locale ?? locale;
  const panelLabels = { ...labels.halvetBot, ...conversation?.labels };

  const header = (
    <SessionActionsHeader
      sessions={sessions}
      extra={headerActions}
      labels={panelLabels}
      locale={panelLocale}
      onOpenUri={panel.onOpenUri}
      onCopy={panel.onCopy}
    />
  );
  return (
    <>
      {feedback}
      <ActivationAnnouncement state={activation.state} />
      {isReady && toolbarElement && createPortal(header, toolbarElement)}
      {isReady && wasActive && (
        <LazyComponent
          load={loadHalvetBot}
          fallback={<ConsoleSkeleton label={labels.conversation} />}
          contentProps={{
            ...panel,
            footer: slots?.conversationContext ?? panel.footer,
            locale: panelLocale,
            labels: panelLabels,
          }}
        />
      )}
      {!isReady && !isDisabled && active && (
        <ActivationPrompt activation={activation} host={host} labels={labels} panelRef={panelRef} />
      )}
    </>
  );
}
