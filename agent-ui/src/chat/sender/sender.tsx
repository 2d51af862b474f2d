/*
 * Assembles the chat input from an antd form, the rich text area and a send control. The text
 * area, the send button and the handle's `submit` all receive the same `send` function, which
 * validates the form and then passes the content and form values to `onSend`. Custom body and
 * footer functions get the finished controls and decide only where they go.
 */
import './sender.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import { Form } from 'antd';
import { lazy, Suspense, useImperativeHandle } from 'react';
import { SendButton, type SenderSubmitProps } from './controls/send-button';
import { RichTextArea } from './editor/rich-text-area';
import { useEditorHandle } from './editor/use-editor-handle';
import type { CommandPanelConfig } from './menus/menu-config';
import type { SenderComponents, SenderProps } from './sender-props';

/**
 * The glow code is loaded when it is first rendered. `lazy` expects a default export, so the named
 * one is wrapped.
 */
const GlowBorder = lazy(async () => ({ default: (await import('./glow/glow-border')).GlowBorder }));

/** The rich chat input: a form around a rich text area, with a header, body and footer that hosts can replace. */
export function Sender({
  ref,
  className,
  formProps,
  renderHeader,
  renderBody,
  renderFooter,
  renderSubmit,
  defaultContent,
  onContentChange,
  onSend,
  onStop,
  sendDisabled = false,
  sendTip,
  sending = false,
  richTextAreaProps,
  glow,
  voice,
  voicePortalContainer,
  holdSpaceToTalk = false,
}: SenderProps) {
  const block = useBlockClass('sender');
  // A form instance from the host is used if there is one, so the host can work with the same
  // fields.
  const [form] = Form.useForm(formProps?.form);
  const [areaRef, area] = useEditorHandle();

  const send = async (event: Event) => {
    // The check belongs here as well as in the button, because `submit()` and the text area don't
    // go through the button.
    if (sendDisabled) return;
    try {
      const params = await form.validateFields();
      // The content is read after validation, so it includes edits made while that ran. Because of
      // the `await`, a rejected `onSend` is logged below like a failed validation, and `submit()`
      // resolves in both cases.
      await onSend?.(event, { content: area.getValue(), params });
    } catch (error) {
      console.error('failed to send', error);
    }
  };
  useImperativeHandle(ref, () => ({ ...area, submit: () => send(new Event('submit')) }));

  const submit: SenderSubmitProps = { onSend: send, onStop, sending, disabled: sendDisabled, tip: sendTip };
  const sendButton = renderSubmit ? renderSubmit(submit) : <SendButton {...submit} />;
  // In the text area, `commandPanelConfig` and `ref` must follow the spread of
  // `richTextAreaProps`. Otherwise the host's config would replace the one with the added anchor.
  const components: SenderComponents = {
    richTextAreaComponent: (
      <RichTextArea
        defaultValue={defaultContent}
        onChange={onContentChange}
        handleSend={send}
        {...richTextAreaProps}
        commandPanelConfig={anchoredTo(block, richTextAreaProps?.commandPanelConfig)}
        ref={areaRef}
      />
    ),
    sendBtnComponent: voice
      ? voice.renderSlot({
          sender: area,
          sendButton,
          sendDisabled,
          holdSpaceToTalk,
          portalContainer: voicePortalContainer,
        })
      : sendButton,
  };

  return (
    <Form
      {...formProps}
      form={form}
      className={classNames(block, glow && `${block}-glow`, formProps?.className, className)}
    >
      {glow && (
        <Suspense>
          <GlowBorder {...(glow === true ? {} : glow)} />
        </Suspense>
      )}
      {renderHeader?.()}
      {renderBody ? renderBody({ components }) : <div>{components.richTextAreaComponent}</div>}
      {renderFooter ? (
        renderFooter({ components })
      ) : (
        <div className={`${block}-footer`}>{components.sendBtnComponent}</div>
      )}
    </Form>
  );
}

/** Places the command panel against the Sender's root, unless the host chose an anchor. */
function anchoredTo(
  rootClass: string,
  config: CommandPanelConfig | undefined,
): CommandPanelConfig | undefined {
  if (!config || config.getAnchorElement) return config;
  // The lookup waits until the panel is placed, when the editor is in the page. It climbs from the
  // editor to the nearest element with the root class.
  return { ...config, getAnchorElement: (editor) => editor.view.dom.closest(`.${rootClass}`) };
}
