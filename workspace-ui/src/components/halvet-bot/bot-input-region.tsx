/*
 * Switches between the bot's open question and the composer, both fed from the panel's props.
 * During a question the composer is hidden and set inactive, and it can get the focus back
 * afterwards. Draft changes go to the draft object, while sending goes through a local wrapper
 * that also emits an event.
 */
import { SurfaceActiveScope, useSurfaceActive } from '@ui-base/surface/surface-active';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useEffect, useRef } from 'react';
import { isFocusLost } from './cards/form/field-focus';
import { HalvetBotInteraction } from './cards/halvet-bot-interaction';
import type { ComposerSendPayload } from './composer/composer-props';
import { HalvetBotComposerSlot } from './composer/composer-slot';
import type { HalvetBotProps } from './halvet-bot-props';
import type { PanelDraft } from './use-panel-draft';

interface BotInputRegionProps {
  panel: HalvetBotProps;
  draft: PanelDraft;
  disabledReason?: string;
}

/** The bot's open question, or else the composer. The composer stays mounted behind a question. */
export function BotInputRegion({ panel, draft, disabledReason }: BotInputRegionProps) {
  const { interaction, interactionSlot, isAvailable = true, onSend } = panel;
  const isActive = useSurfaceActive();
  const emit = useEmitEvent();
  const isAsking = Boolean(interaction);
  const send = (payload: ComposerSendPayload) => {
    emit('halvet_bot_send_click');
    return onSend?.(payload);
  };

  // The keyboard focus is lost with the last card, so the composer takes it back.
  const wasAsking = useRef(isAsking);
  useEffect(() => {
    // Acts only on the change from asking to not asking, and only if isFocusLost agrees, so a user
    // who has moved on to another field keeps the focus there. On the first run both flags are
    // equal and nothing happens.
    if (wasAsking.current && !isAsking && isFocusLost()) draft.composerRef.current?.focus();
    wasAsking.current = isAsking;
  }, [isAsking, draft.composerRef]);

  // The check is against undefined, so an empty draft still gets the built-in composer. Without a
  // host onSend the composer gets no handler either, since the wrapper alone would look like a
  // working one.
  const builtInComposer = panel.draft !== undefined && (
    <HalvetBotComposerSlot
      ref={draft.composerRef}
      value={panel.draft}
      locale={panel.locale}
      labels={panel.labels}
      disabled={!isAvailable || !isActive || isAsking}
      disabledReason={disabledReason}
      isSending={panel.isSending}
      isSubmitting={panel.isSubmitting}
      canSendWhileStreaming={panel.canSendWhileStreaming}
      attachments={panel.attachments}
      accept={panel.accept}
      references={panel.references}
      actions={panel.composerActions}
      quickInputs={panel.quickInputs}
      renderQuickInputTooltip={panel.renderQuickInputTooltip}
      onQuickInputSelect={draft.selectQuickInput}
      onValueChange={draft.updateDraft}
      onFilesAdded={panel.onFilesAdded}
      onAttachmentRemove={panel.onAttachmentRemove}
      onOpenUri={panel.onOpenUri}
      onSend={onSend && send}
      onCancel={panel.onCancel}
    />
  );

  // The host's interactionSlot replaces the built-in card, but is rendered only while the surface
  // is active. The host's composer likewise wins over the built-in one.
  return (
    <div className="kx-halvet-bot__input-region">
      {interaction &&
        (interactionSlot ? (
          isActive && interactionSlot
        ) : (
          <HalvetBotInteraction {...interaction} locale={interaction.locale ?? panel.locale} />
        ))}
      <div className="kx-halvet-bot__composer-slot" hidden={isAsking}>
        <SurfaceActiveScope active={!isAsking}>{panel.composer ?? builtInComposer}</SurfaceActiveScope>
      </div>
    </div>
  );
}
