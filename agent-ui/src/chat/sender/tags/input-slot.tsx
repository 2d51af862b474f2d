/*
 * Defines a tag with a text field that the user fills in within the message. The node's `value`
 * attribute holds the text: typing copies the field's text into it, and a layout effect copies it
 * back when the two differ.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { classNames } from '@ui-base/text/class-names';
import { type FormEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { createTagNode, textAttribute } from './tag-node';

export const InputSlot = createTagNode({
  name: 'inputSlot',
  element: 'input-slot',
  attributes: {
    value: textAttribute('value', 'data-value'),
    placeholder: textAttribute('placeholder', 'placeholder'),
  },
  view: InputSlotView,
  ownsEvents: true,
});

function InputSlotView({ node: { attrs }, editor, updateAttributes }: ReactNodeViewProps) {
  const block = useBlockClass('sender-rich-text-area-extension-input-slot--input-slot');
  const fieldRef = useRef<HTMLSpanElement>(null);

  // React doesn't render the text, because replacing it would move the caret.
  useLayoutEffect(() => {
    const field = fieldRef.current!;
    // After typing, both sides are equal and the field is left alone. They differ, for example, on
    // mount, when the field is still empty.
    if (field.textContent !== attrs.value) field.textContent = attrs.value;
  }, [attrs.value]);

  const onInput = ({ currentTarget: field }: FormEvent<HTMLElement>) => {
    // A browser may leave a line break element in an emptied field. Removing it leaves the field
    // without child nodes.
    if (!field.textContent) field.replaceChildren();
    updateAttributes({ value: field.textContent });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Handlers further up must not treat keys typed in the field as their own.
    event.stopPropagation();
    // Enter would otherwise put a line break into the field.
    if (event.key === 'Enter') event.preventDefault();
  };

  // The wrapper is closed to editing and only the inner field is open. The field stays editable in
  // a read-only editor too, so `onBeforeInput` cancels the input there.
  return (
    <NodeViewWrapper
      as="span"
      contentEditable={false}
      className={classNames(`${block}-wrapper`, !attrs.value && `${block}-wrapper-empty`)}
    >
      {/* biome-ignore lint/a11y/useSemanticElements: an input element can't wrap with the text around it */}
      <span
        ref={fieldRef}
        role="textbox"
        tabIndex={0}
        aria-label={attrs.placeholder}
        contentEditable="plaintext-only"
        data-placeholder={attrs.placeholder}
        className={`${block}-field`}
        onBeforeInput={(event) => editor.isEditable || event.preventDefault()}
        onInput={onInput}
        onKeyDown={onKeyDown}
      />
    </NodeViewWrapper>
  );
}
