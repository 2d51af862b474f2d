/*
 * Renders the dictation control in its idle, active and error forms. The outer component creates
 * the session for an editor and hands it to the view, which can also be used with a session made
 * elsewhere. The view derives everything from the session's state and keeps none of its own;
 * clicks go to the session's actions, which change that state and cause the next render.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { formatClock } from '@agent-ui/chat/media/durations';
import { CrossIcon, StopIcon, WarningIcon } from '@agent-ui/chat/sender/sender-icons';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Button } from '@ui-base/controls/primitives/button';
import { classNames } from '@ui-base/text/class-names';
import { IconButton } from '../icon-button';
import { MicrophoneIcon } from '../voice-icons';
import { isDictating } from './dictation-client';
import {
  type EditorRef,
  useVoiceInputSession,
  type VoiceInputOptions,
  type VoiceInputSession,
} from './use-voice-input-session';
import { VoiceInputBars } from './voice-input-bars';

export interface VoiceInputLook {
  /** "visual" shows level bars while recording, and "text" the transcript. */
  mode?: 'visual' | 'text';
  disabled?: boolean;
  widthClassName?: string;
}

/** A dictation control for a Sender that has no voice controller. */
export function VoiceInput({
  senderRef,
  mode,
  disabled,
  widthClassName,
  ...options
}: VoiceInputLook & VoiceInputOptions & { senderRef: EditorRef }) {
  const session = useVoiceInputSession(senderRef, options);
  // A missing address is reported to the caller and stops here, so the control stays idle and
  // shows no error row.
  const start = () => session.requireAddress() && session.actions.start();
  return (
    <VoiceInputView
      session={session}
      mode={mode}
      disabled={disabled}
      widthClassName={widthClassName}
      onStart={start}
    />
  );
}

/** Shows a microphone button, a recording row or an error row. */
export function VoiceInputView({
  session: { state, actions },
  mode,
  disabled,
  widthClassName,
  onStart = actions.start,
}: VoiceInputLook & { session: VoiceInputSession; onStart?(): void }) {
  const t = useAgenticTranslation('voiceInput');
  const block = useBlockClass('sender-voice-input');
  const { status, interimTranscript } = state;
  const isActive = isDictating(state);

  // Bars need both the visual mode and a running recording, so a connecting session shows its
  // status text in either mode. The transcript is the key of its span, so each new text mounts a
  // new element and React calls the ref again, which scrolls to the newest words.
  const recording = isActive && (
    <>
      <IconButton label={t('cancelLabel')} onClick={actions.cancel}>
        <CrossIcon />
      </IconButton>
      {mode === 'visual' && status === 'recording' ? (
        <VoiceInputBars levels={state.visualBars} />
      ) : (
        <span key={interimTranscript} ref={scrollToEnd} className={`${block}-transcript`}>
          {interimTranscript || t(status === 'starting' ? 'connecting' : 'recognizing')}
        </span>
      )}
      <span className={`${block}-time`}>{formatClock(state.durationSeconds)}</span>
    </>
  );
  const failure = status === 'error' && (
    <>
      <WarningIcon />
      <span role="alert">{state.errorMessage}</span>
      <Button variant="text" size="small" onClick={actions.retry}>
        {t('retryLabel')}
      </Button>
    </>
  );
  // Starting and recording share the active entry, so the button can already end a dictation that
  // is still connecting. The disabled prop applies to the idle status alone; otherwise a running
  // dictation could not be stopped, nor an error dismissed.
  const button = {
    idle: { label: t('startLabel'), Icon: MicrophoneIcon, run: onStart },
    active: { label: t('stopLabel'), Icon: StopIcon, run: actions.stop },
    error: { label: t('dismissLabel'), Icon: CrossIcon, run: actions.dismiss },
  }[status === 'idle' || status === 'error' ? status : 'active'];

  return (
    <div
      data-status={status}
      className={classNames(block, isActive && `${block}-active`, status !== 'idle' && widthClassName)}
    >
      {recording}
      {failure}
      {/* One button serves every state, so that it keeps the keyboard focus. */}
      <IconButton
        label={button.label}
        disabled={disabled && status === 'idle'}
        className={isActive ? 'is-close' : undefined}
        onClick={button.run}
      >
        <button.Icon />
      </IconButton>
    </div>
  );
}

function scrollToEnd(element: HTMLElement | null): void {
  // React also calls the ref with null when the span is removed.
  if (element) element.scrollLeft = element.scrollWidth;
}
