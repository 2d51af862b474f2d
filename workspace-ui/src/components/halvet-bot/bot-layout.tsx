/*
 * Lays out the panel from top to bottom: header, notice of unavailability, conversation, footer
 * and input region. One draft object serves the empty state, the input region and the prompt
 * tracker context, so a quick input picked in either place takes the same path. Parts supplied by
 * the host replace the built-in ones.
 */
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import type { ReactNode } from 'react';
import { BotInputRegion } from './bot-input-region';
import type { HalvetBotProps } from './halvet-bot-props';
import { HalvetBotEmptyState } from './home/halvet-bot-empty-state';
import { PromptTrackerContext } from './home/use-quick-input-selection';
import { HalvetBotMessageList } from './list/halvet-bot-message-list';
import { withSessionId } from './model/message-debug';
import { SessionActionsHeader } from './sessions/session-actions-header';
import { useBotTexts } from './texts/halvet-bot-texts';
import { useBotRenderErrorTexts } from './texts/render-error-texts';
import { usePanelDraft } from './use-panel-draft';

/** The regions of the panel. Each has its own error boundary, so that a failure leaves the others working. */
export function BotLayout({ panel }: { panel: HalvetBotProps }) {
  const { messages, streaming, listKey, messageList, isAvailable = true } = panel;
  const texts = useBotTexts(panel.labels);
  const errorTexts = useBotRenderErrorTexts();
  const draft = usePanelDraft(panel);
  const header = resolveBotHeader(panel);
  // An available panel has no reason, even if the host passes a message. During a question the
  // built-in composer is hidden, so the flag below is false then too, and this layout shows the
  // notice, and the empty state the quick inputs.
  const disabledReason = isAvailable ? undefined : (panel.unavailableMessage ?? texts.unavailable);
  // The built-in composer shows the quick inputs and the reason itself.
  const showsComposer = !panel.interaction && !panel.composer && panel.draft !== undefined;

  // The empty state needs both no messages and no streaming, so a first reply that is still
  // streaming already brings up the list.
  const conversation =
    messages.length === 0 && !streaming ? (
      <HalvetBotEmptyState
        content={panel.emptyState}
        texts={texts}
        quickInputs={showsComposer ? undefined : panel.quickInputs}
        disabled={panel.isSending || !isAvailable || !(panel.onDraftChange || panel.onQuickInputSelect)}
        renderQuickInputTooltip={panel.renderQuickInputTooltip}
        onQuickInputSelect={draft.selectQuickInput}
      />
    ) : (
      <HalvetBotMessageList
        messages={messages}
        streaming={streaming}
        listKey={listKey}
        debugContext={withSessionId(panel.debugContext, panel.sessions?.currentId)}
        locale={panel.locale}
        labels={panel.labels}
        onOpenUri={panel.onOpenUri}
        onCopy={panel.onCopy}
        onMessageAction={panel.onMessageAction}
      />
    );

  // messageList is compared with undefined, so a host can pass null to leave the body blank. The
  // body and the input region get listKey as a reset key, so that an error in one conversation
  // need not stay on in the next.
  return (
    <PromptTrackerContext value={draft.tracker}>
      {header && (
        <div className="kx-halvet-bot__header">
          <ErrorBoundary message={errorTexts.header}>{header}</ErrorBoundary>
        </div>
      )}
      {disabledReason && !showsComposer && (
        <p className="kx-halvet-bot__unavailable" role="status">
          {disabledReason}
        </p>
      )}
      <div className="kx-halvet-bot__body">
        <ErrorBoundary message={errorTexts.list} resetKeys={[listKey]}>
          {messageList === undefined ? conversation : messageList}
        </ErrorBoundary>
      </div>
      {panel.footer && (
        <div className="kx-halvet-bot__footer">
          <ErrorBoundary message={errorTexts.footer}>{panel.footer}</ErrorBoundary>
        </div>
      )}
      <ErrorBoundary message={errorTexts.composer} resetKeys={[listKey]}>
        <BotInputRegion panel={panel} draft={draft} disabledReason={disabledReason} />
      </ErrorBoundary>
    </PromptTrackerContext>
  );
}

/**
 * A header from the host wins, and so does null, which leaves the header out altogether. With
 * undefined, the built-in header appears only if there are sessions or headerActions.
 */
function resolveBotHeader({
  header,
  sessions,
  headerActions,
  labels,
  onOpenUri,
  onCopy,
}: HalvetBotProps): ReactNode {
  if (header !== undefined || !(sessions || headerActions)) return header;
  return (
    <SessionActionsHeader
      sessions={sessions}
      extra={headerActions}
      labels={labels}
      onOpenUri={onOpenUri}
      onCopy={onCopy}
    />
  );
}
