/*
 * Lists collected quotes behind a chip and lets the user remove, edit or clear them. The quotes
 * live in a controllable value, while whether the panel is open is local state. Removing and
 * clearing first write the new list and then call the specific callback; editing changes nothing
 * here and passes the quote to the host. With no quotes the component renders nothing but stays
 * mounted, so its open state has to be reset by hand.
 */
import './quotes.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Button } from '@ui-base/controls/primitives/button';
import { lineIcon } from '@ui-base/icons/line-art';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { classNames } from '@ui-base/text/class-names';
import { Fragment, type ReactNode, useState } from 'react';
import { HoverPanel, type HoverPanelProps } from '../hover-panel';
import { CrossIcon, PenIcon } from '../sender/sender-icons';
import { AnnotatableText } from './annotatable-text';
import type { QuoteItem } from './quote-item';

export interface QuoteReferenceProps {
  /**
   * The presence of this prop makes the component controlled, even if it is undefined. An
   * undefined list counts as empty.
   */
  value?: QuoteItem[];
  defaultValue?: QuoteItem[];
  onChange?(quotes: QuoteItem[]): void;
  onRemove?(quote: QuoteItem, index: number): void;
  /** Without it the panel has no edit buttons. */
  onEdit?(quote: QuoteItem, index: number): void;
  onClear?(): void;
  icon?: ReactNode;
  summary?: ReactNode | ((count: number) => ReactNode);
  clearable?: boolean;
  /** Zero shows quotes and comments in full. */
  maxLines?: number;
  /**
   * Replaces the whole row, including its edit and delete buttons. It gets no callbacks for these,
   * so the host has to change the list itself.
   */
  renderItem?(quote: QuoteItem, index: number): ReactNode;
  /**
   * Spread after the panel's own props, so it can override them. A host that sets `open` takes
   * over the panel, and the closing done in this component no longer reaches it.
   */
  popoverProps?: Partial<HoverPanelProps>;
  className?: string;
}

const QuoteIcon = lineIcon(14, 'M2 2.5h10v7H6.5L4 12V9.5H2zM4.5 5h5m-5 2h3', { 'aria-hidden': true });

/** A chip with the number of collected quotes, and a panel that lists them. */
export function QuoteReference(props: QuoteReferenceProps) {
  const {
    value,
    defaultValue,
    onChange,
    onRemove,
    onEdit,
    onClear,
    icon = <QuoteIcon />,
    summary,
    clearable = true,
    maxLines = 3,
    renderItem,
    popoverProps,
    className,
  } = props;
  const t = useAgenticTranslation('quoteReference');
  const block = useBlockClass('sender-quote-reference');
  const [quotes = [], setQuotes] = useControllableValue({
    isControlled: 'value' in props,
    value,
    defaultValue,
    onChange,
  });
  const [open, setOpen] = useState(false);
  // Has to stay below the hooks, because React needs the same hooks to run whether or not there
  // are quotes.
  if (!quotes.length) return null;

  // Reports through `onClear` alone; `onRemove` isn't called for the quotes that go.
  const clear = () => {
    setQuotes([]);
    onClear?.();
    setOpen(false);
  };
  const remove = (quote: QuoteItem, index: number) => {
    // `toSpliced` copies, so the host's array stays untouched.
    setQuotes(quotes.toSpliced(index, 1));
    onRemove?.(quote, index);
    // `quotes` is still the list of this render, so a length of 1 means that the last quote has
    // just gone. Left open, the panel would reappear by itself with the next quote.
    if (quotes.length === 1) setOpen(false);
  };
  const edit = (quote: QuoteItem, index: number) => {
    setOpen(false);
    onEdit?.(quote, index);
  };

  // The clamp needs both the class and the line count, and a `maxLines` of zero or less drops
  // both. The title holds the full text, so that a clamped passage can still be read on hover.
  const field = (label: string, content: string) => (
    <>
      <small>{label}</small>
      <div
        title={content}
        className={maxLines > 0 ? `${block}--panel-item-clamp` : undefined}
        style={{ WebkitLineClamp: maxLines > 0 ? maxLines : undefined }}
      >
        {content}
      </div>
    </>
  );
  const defaultRow = (quote: QuoteItem, index: number) => (
    <div className={`${block}--panel-item`}>
      <small>{index + 1}.</small>
      <div className={`${block}--panel-fields`}>
        {field(t('textLabel'), quote.text)}
        {quote.comment && field(t('commentLabel'), quote.comment)}
      </div>
      {onEdit && (
        <Button
          variant="text"
          size="small"
          aria-label={t('editAriaLabel')}
          onClick={() => edit(quote, index)}
        >
          <PenIcon />
        </Button>
      )}
      <Button
        variant="text"
        size="small"
        aria-label={t('deleteAriaLabel')}
        onClick={() => remove(quote, index)}
      >
        <CrossIcon />
      </Button>
    </div>
  );
  // An id of 0 is a valid key, as `??` falls back to the index just for null and undefined.
  const rows = quotes.map((quote, index) => (
    <Fragment key={quote.id ?? index}>{(renderItem ?? defaultRow)(quote, index)}</Fragment>
  ));
  // A null or undefined result makes the chip show the translated default with the count.
  const label = typeof summary === 'function' ? summary(quotes.length) : summary;

  return (
    <div className={classNames(`${block}--wrapper`, className)}>
      <div className={classNames(`${block}--chip`, open && `${block}--chip-active`)}>
        <HoverPanel
          placement="top"
          alignment="start"
          className={`${block}--panel`}
          open={open}
          onOpenChange={setOpen}
          content={rows}
          {...popoverProps}
        >
          <button type="button" className={`${block}--chip-label`}>
            {icon}
            {label ?? t('summaryDefault', { count: quotes.length })}
          </button>
        </HoverPanel>
        {clearable && (
          <button
            type="button"
            aria-label={t('clearAriaLabel')}
            className={`${block}--chip-close`}
            onClick={clear}
          >
            <CrossIcon />
          </button>
        )}
      </div>
    </div>
  );
}

QuoteReference.AnnotatableText = AnnotatableText;
