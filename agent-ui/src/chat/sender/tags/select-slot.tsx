/*
 * Shows a choice list as an inline tag whose trigger opens a popover with the options. The choice
 * lives in the node's `value` attribute, so it travels with the document and its HTML. Each render
 * reads the attributes into a clean option list and a list of chosen keys, and a click writes the
 * new choice back through `updateAttributes`.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { parseJson } from '@shared/untyped-input';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { Popover } from '@ui-base/controls/floating/popover';
import { classNames } from '@ui-base/text/class-names';
import { type MouseEvent, useState } from 'react';
import { ChevronDownIcon, PlusIcon } from '../sender-icons';
import type { SelectSlotOption } from './tag-config';
import { createTagNode, jsonAttribute, textAttribute } from './tag-node';

export const SelectSlot = createTagNode({
  name: 'selectSlot',
  element: 'select-slot',
  attributes: {
    value: {
      default: '',
      // Only a list is read as JSON, so that a choice such as "1.10" stays the text that it is.
      parseHTML(element) {
        const text = element.getAttribute('data-value');
        const parsed = parseJson(text ?? '');
        return Array.isArray(parsed) ? parsed : text;
      },
      // A string is written as it is and a list as JSON, which are the two forms that `parseHTML`
      // tells apart. Null is written as an empty list.
      renderHTML: ({ value }) => ({
        'data-value': typeof value === 'string' ? value : JSON.stringify(value ?? []),
      }),
    },
    options: jsonAttribute('options', 'data-options', []),
    isMultiple: {
      default: false,
      parseHTML: (element) => element.getAttribute('data-multiple') === 'true',
      // The attribute is left out for a single choice, and `parseHTML` reads its absence as false.
      renderHTML: ({ isMultiple }) => (isMultiple ? { 'data-multiple': 'true' } : {}),
    },
    title: textAttribute('title', 'data-title'),
  },
  view: SelectSlotView,
});

/**
 * An option without a value is stored by its label. Keys need to be distinct, because options that
 * share one are chosen together.
 */
const keyOf = ({ value, label }: SelectSlotOption) => value ?? label;
/**
 * Cancelling the mouse press stops the button from taking the focus, so the caret stays in the
 * editor.
 */
const keepCaret = (event: MouseEvent) => event.preventDefault();

function SelectSlotView({ node: { attrs }, editor, updateAttributes }: ReactNodeViewProps) {
  const modifier = useBlockClass('sender-rich-text-area-extension-select-slot-');
  const block = `${modifier}-select-slot`;
  const [open, setOpen] = useState(false);
  const { isMultiple, title } = attrs;
  const options = readOptions(attrs.options);
  const chosen = chosenKeys(attrs.value, isMultiple);
  // Labels follow the order of the options, not the order of the clicks. A stored key that matches
  // no option shows nothing.
  const labels = options.filter((option) => chosen.includes(keyOf(option))).map(({ label }) => label);

  const choose = (key: string) => {
    if (isMultiple) {
      // With `a` and `b` chosen, a click on `a` leaves `b`, and a click on `c` gives all three. A
      // new array is built because node attributes must not be changed in place. The popover stays
      // open for further choices.
      updateAttributes({
        value: chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key],
      });
      return;
    }
    updateAttributes({ value: key });
    setOpen(false);
    editor.commands.focus();
  };
  const kind = isMultiple ? 'chip' : 'option';
  const choices = options.map((option) => {
    const key = keyOf(option);
    const isChosen = chosen.includes(key);
    return (
      <button
        key={key}
        type="button"
        aria-pressed={isChosen}
        className={classNames(`${block}-${kind}`, isChosen && `${modifier}-selected`)}
        onMouseDown={keepCaret}
        onClick={() => choose(key)}
      >
        {isMultiple && !isChosen && <PlusIcon className={`${block}-chip-icon`} />}
        <span className={`${block}-${kind}-label`}>{option.label}</span>
      </button>
    );
  });
  const panel = isMultiple ? (
    <div className={`${block}-multi-panel`}>
      {title && <div className={`${block}-title`}>{title}</div>}
      <div className={`${block}-chips`}>{choices}</div>
    </div>
  ) : (
    <div className={`${block}-dropdown`}>{choices}</div>
  );

  // `onOpenChange` refuses to open the popover while the editor is read-only, but lets it close.
  return (
    <NodeViewWrapper as="span" contentEditable={false} className={`${block}-wrapper`}>
      <Popover
        trigger="click"
        placement="bottom"
        alignment="start"
        className={`${block}-popover`}
        ariaLabel={title}
        disabled={!options.length}
        open={open}
        onOpenChange={(next) => setOpen(next && editor.isEditable)}
        content={panel}
      >
        <button
          type="button"
          className={classNames(
            `${block}-trigger`,
            !labels.length && `${modifier}-placeholder`,
            open && `${block}-trigger-active`,
          )}
          onMouseDown={keepCaret}
        >
          <span className={`${block}-value`}>{labels.join('、') || title}</span>
          <ChevronDownIcon className={`${block}-arrow`} />
        </button>
      </Popover>
    </NodeViewWrapper>
  );
}

/** The attribute may come from pasted HTML, so it can hold any JSON. */
function readOptions(options: unknown): SelectSlotOption[] {
  // The label is both the shown text and the fallback key, so an entry without a string label is
  // dropped.
  return Array.isArray(options) ? options.filter((option) => typeof option?.label === 'string') : [];
}

function chosenKeys(value: unknown, isMultiple: boolean): string[] {
  // Null gives no keys, and a single value becomes a list of one. Keys are compared as strings, so
  // `['a', '', 2]` gives `a` and `2`.
  const keys = [value ?? []].flat().map(String).filter(Boolean);
  // A single choice keeps the first key even if the attribute holds a longer list.
  return isMultiple ? keys : keys.slice(0, 1);
}
