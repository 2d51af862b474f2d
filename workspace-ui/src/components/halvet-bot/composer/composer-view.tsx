/*
 * Draws the composer around the Sender's rich text editor and reports what the user does to the
 * owner. The draft, attachments and references come in as props; `composerState` works out from
 * them what is allowed, and `useComposerEditor` matches the editor to `value`. The send button
 * submits through the Sender, which calls back `send`, and that hands the owner the text read from
 * the editor.
 */
import './composer.css';
import { Sender } from '@agent-ui/chat/sender/sender';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { useImperativeHandle } from 'react';
import { AttachButton } from '../attachments/attach-button';
import { AttachmentRows } from '../attachments/attachment-rows';
import { QuickInputRow } from '../home/quick-input-row';
import { ReferenceButton } from '../references/reference-button';
import { addReference, referenceMention } from '../references/reference-mention';
import { ReferenceTags } from '../references/reference-tags';
import { useBotTexts } from '../texts/halvet-bot-texts';
import { ComposerHint } from './composer-hint';
import type { HalvetBotComposerProps } from './composer-props';
import { composerState } from './composer-state';
import { SenderShell } from './sender-shell';
import { SubmitControl } from './submit-control';
import { useComposerEditor } from './use-composer-editor';

/**
 * The minimum height of 44 is two lines of 22, so a draft of one line still gets the room of two.
 */
const TEXT_AREA = {
  minRows: 1,
  maxRows: 6,
  lineHeight: 22,
  style: { minHeight: 44 },
  immediatelyRender: true,
};

export function HalvetBotComposerView(props: HalvetBotComposerProps) {
  const {
    attachments = [],
    references,
    disabled = false,
    variant = 'default',
    onFilesAdded,
    onCancel,
  } = props;
  const texts = useBotTexts(props.labels);
  const editor = useComposerEditor(props);
  const { isLocked, isWaitingForReply, canSend, blockedTip, remainingAttachments, limitTip } = composerState(
    props,
    texts,
  );
  // Both the drop cursor and `addFiles` depend on this, so a drag shows as refused exactly when
  // its files would be ignored.
  const canAddFiles = !isLocked && remainingAttachments > 0;

  // Files beyond the limit are left out without a message. With `maxAttachments` 3 and two
  // attached, a drop of four passes on just the first.
  const addFiles = (files: readonly File[]) => {
    if (canAddFiles && files.length > 0) onFilesAdded?.(files.slice(0, remainingAttachments));
  };
  // There is no dependency list, so the handle is rebuilt after each render. With one,
  // `props.value` and the remaining count could be out of date when the host calls a method.
  useImperativeHandle(props.ref, () => ({
    isAttachmentLimitReached: remainingAttachments === 0,
    setText: editor.setText,
    appendText: (text) => editor.setText(props.value + text),
    clear: () => editor.setText(''),
    focus: editor.focus,
    addFiles,
  }));

  // The Sender calls this asynchronously, so it has to see the latest props.
  const send = useStableCallback(() => {
    // `sendDisabled` reflects the render in which the user pressed send. By the time this runs, an
    // upload may have started or the owner may have set `isSubmitting`.
    if (!canSend) return;
    return props.onSend?.({
      text: withoutBlankEnds(editor.readText()),
      attachments,
      ...(references && { references: references.selected }),
    });
  });
  // A button that disables or removes itself would leave the focus nowhere.
  const thenFocus =
    <Args extends unknown[]>(action: (...args: Args) => unknown) =>
    (...args: Args) => {
      // The result isn't awaited, so the focus returns at once even if the action goes on in the
      // background.
      action(...args);
      editor.focus();
    };

  // Reference tags are disabled only with the whole composer, while attachment rows follow
  // `isLocked`. A reference can therefore still be removed while a reply is running. The removed
  // one is found by identity, so `onRemove` has to pass the same object that is in `selected`.
  const header = (
    <>
      {references && (
        <ReferenceTags
          references={references.selected}
          texts={texts}
          disabled={disabled}
          onOpenUri={props.onOpenUri}
          onRemove={thenFocus((removed) =>
            references.onChange(references.selected.filter((other) => other !== removed)),
          )}
        />
      )}
      <AttachmentRows
        attachments={attachments}
        texts={texts}
        disabled={isLocked}
        onRemove={props.onAttachmentRemove && thenFocus(props.onAttachmentRemove)}
      />
    </>
  );
  // The picking tools follow `isLocked`, but the stop button doesn't, since it is needed just when
  // a reply has locked the rest. It takes both a running reply and an `onCancel`.
  const footer = (
    <div className="kx-halvet-bot__composer-actions">
      <div className="kx-halvet-bot__composer-tools">
        {onFilesAdded && (
          <AttachButton
            label={texts.attach}
            limitTip={limitTip}
            accept={props.accept}
            disabled={isLocked}
            onFiles={addFiles}
          />
        )}
        {references && (
          <ReferenceButton
            source={references}
            texts={texts}
            disabled={isLocked}
            onPick={thenFocus((row) => addReference(references, row))}
          />
        )}
        {props.actions}
      </div>
      <SubmitControl
        texts={texts}
        canSend={canSend}
        isWaitingForReply={isWaitingForReply}
        blockedTip={blockedTip}
        onSend={thenFocus(() => editor.senderRef.current?.submit())}
        onStop={props.isSending && onCancel ? thenFocus(() => onCancel()) : undefined}
      />
    </div>
  );

  // The text area is disabled by `disabled` alone, so the user can go on typing the next message
  // during a reply. Mentions lose their reference source while the composer is locked.
  // `defaultContent` only sets the starting text; later drafts are written through `senderRef`.
  return (
    <div
      className={classNames(
        'kx-halvet-bot__composer',
        `kx-halvet-bot__composer--${variant}`,
        props.className,
      )}
    >
      <ComposerHint disabled={disabled} disabledReason={props.disabledReason} />
      <QuickInputRow
        quickInputs={props.quickInputs}
        disabled={isLocked}
        renderQuickInputTooltip={props.renderQuickInputTooltip}
        onQuickInputSelect={thenFocus(editor.selectQuickInput)}
      />
      <SenderShell
        canDropFiles={canAddFiles}
        onDropFiles={onFilesAdded && addFiles}
        onPressBlank={disabled ? undefined : editor.focus}
      >
        <Sender
          ref={editor.senderRef}
          className="kx-halvet-bot__sender"
          defaultContent={editor.initialContent}
          sendDisabled={!canSend}
          richTextAreaProps={{
            ...TEXT_AREA,
            placeholder: texts.placeholder,
            disabled,
            mentionConfig: referenceMention(isLocked ? undefined : references, texts),
          }}
          renderHeader={() => header}
          renderFooter={() => footer}
          onContentChange={editor.onContentChange}
          onSend={send}
        />
      </SenderShell>
    </div>
  );
}

/** Keeps the indentation of the first line, which may be code. */
const withoutBlankEnds = (text: string): string => text.replace(/^\s*\n/, '').trimEnd();
