/*
 * Frames one chat message with avatar, header, body and footer, and in edit mode puts the editor
 * in place of the last three. The body is either the loading indicator or the content box. The
 * content box writes its width to a ref and the editor later reads it as its minimum width, so a
 * bubble that starts out in edit mode has no such minimum.
 */
import './bubble.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import { type ComponentProps, type ReactNode, useRef, useState } from 'react';
import { BubbleContent } from './bubble-content';
import { BubbleEditor } from './bubble-editor';
import { BubbleTools } from './bubble-tools';

export interface BubbleProps extends Omit<ComponentProps<'div'>, 'content'> {
  placement?: 'start' | 'end';
  /** "filled", "outlined" and "text" have styles; "text" has no shape of its own. */
  variant?: string;
  /**
   * Not used for the "text" variant, which gets no shape modifier.
   */
  shape?: string;
  /** Shown when there are no children. Edit mode starts from it. */
  content?: ReactNode;
  collapsible?: boolean;
  /** Any CSS length. */
  maxHeight?: string;
  seeMoreLabel?: string;
  seeLessLabel?: string;
  loading?: boolean;
  loadingNode?: ReactNode;
  /**
   * Has to be true for a quote to appear; passing `quote` alone shows nothing.
   */
  hasQuote?: boolean;
  /**
   * Takes precedence over `quoteLabel`, which is the fallback for null or undefined.
   */
  quote?: ReactNode;
  quoteLabel?: string;
  /**
   * Wins over `loading`: the editor is shown even while the message loads, though without a
   * minimum width.
   */
  editable?: boolean;
  editConfirmLabel?: string;
  editCancelLabel?: string;
  avatar?: ReactNode;
  header?: ReactNode;
  footer?: ReactNode;
  /**
   * Receives the draft as typed. The bubble stays in edit mode until the parent clears `editable`.
   */
  onEditConfirm?(text: string): void;
  onEditCancel?(): void;
}

/**
 * Used when `maxHeight` is missing or blank after trimming.
 */
const DEFAULT_MAX_HEIGHT = '216px';

/** The frame of one chat message. */
export function Bubble({
  placement = 'start',
  variant = 'filled',
  shape = 'default',
  content,
  children,
  collapsible = true,
  maxHeight,
  seeMoreLabel = '查看更多',
  seeLessLabel = '收起',
  loading = false,
  loadingNode,
  hasQuote = false,
  quote,
  quoteLabel,
  editable = false,
  editConfirmLabel = '发送',
  editCancelLabel = '取消',
  avatar,
  header,
  footer,
  className,
  onEditConfirm,
  onEditCancel,
  ...root
}: BubbleProps) {
  const block = useBlockClass('bubble');
  // Held here and not in the content box, which is unmounted during loading and editing. An
  // expanded message is thus still expanded when it comes back.
  const [expanded, setExpanded] = useState(false);
  // A ref suffices, since the value is read when the editor renders and a new width need not
  // redraw the bubble.
  const contentWidth = useRef<number>(undefined);

  // Loading replaces the quote and the content, while header and footer stay. Otherwise children
  // that are false, null or undefined give way to `content`, so a condition that fails in the
  // caller's JSX falls back to it.
  const body = loading ? (
    <div className={`${block}__loading`}>
      {loadingNode ?? (
        <span className={`${block}__loading-dots`} aria-hidden="true">
          <span className={`${block}__loading-dot`} />
          <span className={`${block}__loading-dot`} />
          <span className={`${block}__loading-dot`} />
        </span>
      )}
    </div>
  ) : (
    <BubbleContent
      block={block}
      modifiers={variant === 'text' ? [variant] : [variant, shape]}
      collapsible={collapsible}
      maxHeight={maxHeight?.trim() || DEFAULT_MAX_HEIGHT}
      expanded={expanded}
      toggleLabel={expanded ? seeLessLabel : seeMoreLabel}
      width={contentWidth}
      onToggle={() => setExpanded(!expanded)}
    >
      {hasQuote && (
        <div className={`${block}__quote`}>
          <span className={`${block}__quote-bar`} aria-hidden="true" />
          <div className={`${block}__quote-inner`}>{quote ?? quoteLabel}</div>
        </div>
      )}
      {children === false ? content : (children ?? content)}
    </BubbleContent>
  );

  // The editor starts from `content` and ignores `children`. A string is taken as it is and the
  // number 42 becomes `42`; other nodes have no plain text to edit, so the draft starts empty.
  return (
    <div
      {...root}
      className={classNames(block, `${block}--${placement}`, loading && `${block}--loading`, className)}
    >
      <div className={`${block}__inner`}>
        {avatar && <div className={`${block}__avatar`}>{avatar}</div>}
        <div className={`${block}__body`}>
          {editable ? (
            <BubbleEditor
              block={block}
              initialText={typeof content === 'string' || typeof content === 'number' ? String(content) : ''}
              minWidth={loading ? undefined : contentWidth.current}
              confirmLabel={editConfirmLabel}
              cancelLabel={editCancelLabel}
              onConfirm={onEditConfirm}
              onCancel={onEditCancel}
            />
          ) : (
            <>
              {header && <div className={`${block}__header`}>{header}</div>}
              {body}
              {footer && <div className={`${block}__footer`}>{footer}</div>}
            </>
          )}
        </div>
      </div>
    </div>
  );
}

// Lets callers reach the tool row through the bubble, without a second import.
Bubble.Tools = BubbleTools;
