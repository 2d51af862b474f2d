/*
 * Combines a text editor, a hold-to-talk button and one action button whose role follows the
 * current state. Text flows from the editor into `value`, which decides whether sending is
 * offered, while sending reads the editor directly. Voice runs through a session bound to the same
 * editor: pressing starts it, `useTalkHold` reports the release, and that either stops or cancels
 * it. Each release and each error leads back to text mode.
 */
import './sender-mobile.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, type PointerEvent, useEffect, useImperativeHandle, useState } from 'react';
import { AudioIcon } from '../media/media-icons';
import { RichTextArea } from '../sender/editor/rich-text-area';
import type { RichTextAreaProps } from '../sender/editor/rich-text-area-props';
import { useEditorHandle } from '../sender/editor/use-editor-handle';
import { ArrowUpIcon, StopIcon } from '../sender/sender-icons';
import type { SenderProps } from '../sender/sender-props';
import { type SenderValue, textToValue } from '../sender/value/sender-value';
import { useVoiceInputSession, type VoiceInputOptions } from '../voice/dictation/use-voice-input-session';
import { IconButton } from '../voice/icon-button';
import { CameraIcon, KeyboardIcon } from '../voice/voice-icons';
import { computeMobileBars } from './mobile-bars';
import { useTalkHold } from './use-talk-hold';

export interface SenderMobileProps
  extends Pick<
      SenderProps,
      'ref' | 'className' | 'sendDisabled' | 'sending' | 'onSend' | 'onStop' | 'onContentChange'
    >,
    Omit<
      RichTextAreaProps,
      'ref' | 'style' | 'defaultValue' | 'onChange' | 'handleSend' | 'immediatelyRender'
    >,
    Omit<VoiceInputOptions, 'sampleRate' | 'segmentDuration'> {
  /**
   * This and the two defaults below are read on the first render only; later changes have no
   * effect.
   */
  defaultInputMode?: 'text' | 'voice';
  defaultFocused?: boolean;
  /** A string is plain text. */
  defaultContent?: SenderValue | string;
  voiceDisabled?: boolean;
  showCamera?: boolean;
  onCameraClick?(): void;
  richTextAreaStyle?: CSSProperties;
  richTextAreaClassName?: string;
}

/** The message input for phones: one line of text, or a wide button that is held while speaking. */
export function SenderMobile({
  ref,
  className,
  sendDisabled,
  sending,
  onSend,
  onStop,
  onContentChange,
  serviceUrl,
  endpoint,
  apiKey,
  resourceId,
  language,
  onError,
  defaultInputMode = 'text',
  defaultFocused = false,
  defaultContent = [],
  voiceDisabled,
  showCamera,
  onCameraClick,
  richTextAreaStyle,
  richTextAreaClassName,
  ...areaProps
}: SenderMobileProps) {
  const t = useAgenticTranslation('senderMobile');
  const block = useBlockClass('sender-mobile');
  const [areaRef, area] = useEditorHandle();
  const [mode, setMode] = useState(defaultInputMode);
  const [wantsFocus, setWantsFocus] = useState(defaultFocused);
  // A plain string is converted once, in the initializer, so that the rest of the component
  // handles only structured values.
  const [value, setValue] = useState(() =>
    typeof defaultContent === 'string' ? textToValue(defaultContent) : defaultContent,
  );
  // Blank text and hard breaks do not count as content, but a block of another type does. Two
  // spaces followed by a hard break still show the voice button; a single letter shows the send
  // button.
  const hasContent = value.some(({ type, text }) => (type === 'text' ? text?.trim() : type !== 'hardBreak'));

  // Uses `actions`, which is declared below. That works because the callback runs only on a
  // release, after the render has finished.
  const hold = useTalkHold((isCancelled) => {
    setMode('text');
    if (isCancelled) actions.cancel();
    else actions.stop();
  });
  const { state, actions, requireAddress } = useVoiceInputSession(areaRef, {
    serviceUrl,
    endpoint,
    apiKey,
    resourceId,
    language,
    // Resetting the hold removes the overlay and its window listeners, so lifting the finger
    // afterwards does not also call stop or cancel on the failed session.
    onError(error) {
      hold.reset();
      setMode('text');
      onError?.(error);
    },
  });
  // The editor sits in a hidden element during voice mode and cannot take focus there. The wish is
  // therefore stored and fulfilled after the render that shows the editor, then cleared so that
  // later mode changes leave the focus alone.
  useEffect(() => {
    if (!wantsFocus || mode !== 'text') return;
    area.getEditor()?.commands.focus('end');
    setWantsFocus(false);
  }, [area, wantsFocus, mode]);

  // The check is repeated here because the editor's own send and the `submit` handle arrive
  // without passing the disabled button.
  const send = async (event: Event) => {
    if (!sendDisabled) await onSend?.(event, { content: area.getValue(), params: {} });
  };
  // Without a dependency list the handle is rebuilt on each render, so `submit` uses the current
  // `sendDisabled` and `onSend`.
  useImperativeHandle(ref, () => ({ ...area, submit: () => send(new Event('submit')) }));
  // Only the primary button or a touch counts, which is 0. `requireAddress` comes last in the
  // condition, so it is not called for presses that are ignored anyway.
  const startTalking = ({ clientY, button }: PointerEvent) => {
    if (voiceDisabled || button !== 0 || !requireAddress()) return;
    hold.press(clientY);
    actions.start();
  };
  // Cancels the session before the editor returns, and asks for focus, which the effect above
  // grants once the editor is visible.
  const switchToText = () => {
    actions.cancel();
    setMode('text');
    setWantsFocus(true);
  };
  const changeContent = (next: SenderValue) => {
    setValue(next);
    onContentChange?.(next);
  };

  // The order sets the priority. A running reply offers stop even in voice mode, and voice mode
  // offers the keyboard even when a draft exists, so send appears only in text mode with content.
  const renderAction = () => {
    if (sending) {
      return (
        <IconButton
          variant="secondary"
          label={t('stopTitle')}
          className="is-close"
          disabled={sendDisabled}
          onClick={() => onStop?.(new Event('stop'))}
        >
          <StopIcon />
        </IconButton>
      );
    }
    if (mode === 'voice') {
      return (
        <IconButton label={t('switchToTextTitle')} onClick={switchToText}>
          <KeyboardIcon />
        </IconButton>
      );
    }
    if (hasContent) {
      return (
        <IconButton
          variant="primary"
          label={t('sendTitle')}
          disabled={sendDisabled}
          onClick={({ nativeEvent }) => send(nativeEvent)}
        >
          <ArrowUpIcon />
        </IconButton>
      );
    }
    // The mode changes only if `requireAddress` returns a truthy value; otherwise the text input
    // stays in place.
    return (
      <IconButton
        label={t('switchToVoiceTitle')}
        disabled={voiceDisabled}
        onClick={() => requireAddress() && setMode('voice')}
      >
        <AudioIcon />
      </IconButton>
    );
  };
  const bars = computeMobileBars(state.visualBars, hold.isCancelling);

  // In the editor, `areaProps` follows the placeholder and row settings, so callers can change
  // those, but precedes the ref, value and handlers that this component relies on. The talk button
  // handles just the press, because the release is caught on the window, wherever the finger ends
  // up.
  return (
    <div className={classNames(block, className)}>
      <div className={`${block}-shell`}>
        {showCamera && onCameraClick && (
          <IconButton label={t('cameraTitle')} onClick={onCameraClick}>
            <CameraIcon />
          </IconButton>
        )}
        {/* The editor stays mounted in voice mode, so that a draft survives the switch. */}
        <div className={`${block}-editor`} hidden={mode === 'voice'}>
          <RichTextArea
            placeholder={t('placeholder')}
            minRows={1}
            maxRows={4}
            lineHeight={24}
            {...areaProps}
            ref={areaRef}
            immediatelyRender
            defaultValue={value}
            style={richTextAreaStyle}
            className={richTextAreaClassName}
            onChange={changeContent}
            handleSend={send}
          />
        </div>
        {mode === 'voice' && (
          <button
            type="button"
            className={`${block}-talk`}
            disabled={voiceDisabled}
            onPointerDown={startTalking}
          >
            {t('voicePressHold')}
          </button>
        )}
        {renderAction()}
      </div>
      {hold.isHolding && (
        <div className={`${block}-overlay`} data-cancelling={hold.isCancelling}>
          <span role="status">{t(hold.isCancelling ? 'voiceCancelHint' : 'voiceSendHint')}</span>
          <span aria-hidden className={`${block}-bars`}>
            {[...bars.keys()].map((position) => (
              <span key={position} style={bars[position]} />
            ))}
          </span>
        </div>
      )}
    </div>
  );
}
