/*
 * Lets the user select a passage, comment on it and reopen the comment from a numbered bubble at
 * the passage's end. Releasing the pointer opens a toolbar, which can lead to the create box; a
 * bubble or the `ref` handle opens the edit box. One popup state drives all three, and saving or
 * removing sends a new list to `onChange`. Bubbles and highlights lie in an overlay, placed by
 * boxes measured from the content.
 */
import './quotes.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Popover, type PopoverProps } from '@ui-base/controls/floating/popover';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { type AnnotationRenderers, CreateBox, EditBox, SelectionToolbar } from './annotation-boxes';
import { nextQuoteId, type QuoteItem, type QuoteSelection, withComment } from './quote-item';
import { type Box, readSelection } from './text-ranges';
import { useTextAnnotations } from './use-text-annotations';

export interface AnnotatableTextHandle {
  editByIndex(index: number): void;
}

export interface AnnotatableTextProps extends AnnotationRenderers {
  ref?: Ref<AnnotatableTextHandle>;
  text?: string;
  /** Shown in place of `text`. */
  children?: ReactNode;
  value?: QuoteItem[];
  onChange?(quotes: QuoteItem[]): void;
  /**
   * Gets the list before the new quote is added.
   */
  genId?(quotes: QuoteItem[]): string | number;
  triggerProps?: Partial<PopoverProps>;
  className?: string;
}

/**
 * The edit popup holds an index, not a quote, so it shows the current entry of `value`.
 */
type Popup = { kind: 'toolbar' | 'create'; selection: QuoteSelection } | { kind: 'edit'; index: number };

/** A text in which the user can quote passages with a comment. The host owns the list of quotes. */
export function AnnotatableText({
  ref,
  text,
  children,
  value: quotes = [],
  onChange,
  genId = nextQuoteId,
  renderToolbar,
  renderCreate,
  renderEdit,
  triggerProps,
  className,
}: AnnotatableTextProps) {
  const t = useAgenticTranslation('quoteReference');
  const block = useBlockClass('sender-quote-reference-annotatable-text');
  const contentRef = useRef<HTMLDivElement>(null);
  const overlayRef = useRef<HTMLDivElement>(null);
  // Set only while a quote is being edited, so that `close` can return the focus to its bubble.
  const activeBubble = useRef<HTMLButtonElement>(null);
  const [popup, setPopup] = useState<Popup>();
  // Shared by the create and edit boxes, so whatever opens a popup must set it first.
  const [comment, setComment] = useState('');
  const activeRange = popup?.kind === 'edit' ? quotes[popup.index]?.extra : popup?.selection;
  // The active range goes first and the quotes follow in order, so `quoteBoxes[i]` belongs to
  // `quotes[i]`.
  const [activeBoxes = [], ...quoteBoxes] = useTextAnnotations(contentRef, overlayRef, [
    activeRange,
    ...quotes.map(({ extra }) => extra),
  ]);

  const editByIndex = (index: number) => {
    // Callers of the handle may pass an index that has no quote.
    if (!quotes[index]) return;
    setComment(quotes[index].comment ?? '');
    setPopup({ kind: 'edit', index });
  };
  // Without a dependency list the handle is renewed on each render, so it sees the current quotes.
  useImperativeHandle(ref, () => ({ editByIndex }));

  // A new selection replaces an open popup and drops its unsaved comment. Without a selection, the
  // popup stays as it is.
  const captureSelection = () => {
    const selection = readSelection(contentRef.current!);
    if (!selection) return;
    setComment('');
    setPopup({ kind: 'toolbar', selection });
  };
  const close = () => {
    setPopup(undefined);
    getSelection()?.removeAllRanges();
    // The edit box had the keyboard focus.
    if (popup?.kind === 'edit') activeBubble.current?.focus({ preventScroll: true });
  };
  // The popup closes at once, but the bubbles change only when the host passes `next` back as
  // `value`.
  const commit = (next: QuoteItem[]) => {
    onChange?.(next);
    close();
  };
  const draft = (save: () => QuoteItem[]) => ({
    comment,
    setComment,
    // `save` runs only here, so no id is generated for a quote that is cancelled.
    submit: () => commit(save()),
    cancel: close,
  });

  const renderPopup = (shown: Popup) => {
    if (shown.kind === 'edit') {
      const { index } = shown;
      // Undefined if the host shortened the list while the box was open; the box is then left out.
      // `with` and `toSpliced` return copies, so the host's array isn't mutated.
      const item = quotes[index];
      return (
        item && (
          <EditBox
            key={index}
            index={index}
            item={item}
            draft={draft(() => quotes.with(index, withComment(item, comment)))}
            remove={() => commit(quotes.toSpliced(index, 1))}
            render={renderEdit}
          />
        )
      );
    }
    const { selection } = shown;
    if (shown.kind === 'toolbar') {
      return (
        <SelectionToolbar
          selection={selection}
          addToConversation={() => setPopup({ kind: 'create', selection })}
          close={close}
          render={renderToolbar}
        />
      );
    }
    // The text is stored beside the offsets, which serve to find the boxes again on later renders.
    const { start, end } = selection;
    const add = () => [
      ...quotes,
      withComment({ id: genId(quotes), text: selection.text, extra: { start, end } }, comment),
    ];
    return <CreateBox selection={selection} draft={draft(add)} render={renderCreate} />;
  };
  // The popover hangs at the end of the active passage.
  const anchor = endOf(activeBoxes);

  return (
    <div className={classNames(`${block}--container`, className)}>
      <div ref={contentRef} onPointerUp={captureSelection}>
        {children ?? <div className={`${block}--text`}>{text}</div>}
      </div>
      <div ref={overlayRef} data-annotation-ui="true" className={`${block}--overlay`}>
        {popup?.kind !== 'toolbar' &&
          activeBoxes.map((box) => (
            <span key={Object.values(box).join()} className={`${block}--highlight-rect`} style={box} />
          ))}
        {quotes.map(({ id }, index) => {
          // A quote without boxes gets no bubble, but the others keep their numbers: if the second
          // of three has none, 1 and 3 remain.
          const end = endOf(quoteBoxes[index]);
          const isActive = popup?.kind === 'edit' && popup.index === index;
          return (
            end && (
              <button
                key={id ?? index}
                ref={isActive ? activeBubble : undefined}
                type="button"
                data-bubble={index}
                aria-label={t('editAnnotationAriaLabel', { index: index + 1 })}
                className={classNames(`${block}--bubble`, isActive && `${block}--bubble-active`)}
                style={{ top: end.top, left: end.left }}
                onClick={() => editByIndex(index)}
              >
                {index + 1}
              </button>
            )
          );
        })}
        {popup && (
          // The key places the popover again when its anchor moves.
          <Popover
            key={`${anchor?.top} ${anchor?.left}`}
            trigger="click"
            placement="bottom"
            className={`${block}--popup`}
            {...triggerProps}
            open
            onOpenChange={(open) => open || close()}
            content={renderPopup(popup)}
          >
            <span aria-hidden className={`${block}--float-anchor`} style={anchor} />
          </Popover>
        )}
      </div>
    </div>
  );
}

/**
 * Gives the right edge of the last box: left 40 and width 100 put the bubble at 140. No boxes give
 * undefined.
 */
function endOf(boxes: Box[] = []) {
  const last = boxes.at(-1);
  return last && { top: last.top, left: last.left + last.width, height: last.height };
}
