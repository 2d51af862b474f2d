/*
 * Renders one row of the JSON tree: line number, fold button, key, value and comma. The row holds
 * no fold, selection or expansion state; it gets these as props and reports clicks through
 * callbacks. The search query both highlights text and forces a long string open if it matches.
 * Key and value are separate selection targets, which tell a plain click from a drag that marks
 * text.
 */
import { classNames } from '@ui-base/text/class-names';
import { type ComponentProps, type MouseEvent, type ReactNode, type Ref, useRef } from 'react';
import { createMatcher } from '../../annotations/find-matches';
import { ChevronDownIcon, ExpandIcon, ShrinkIcon } from '../../chrome/viewer-icons';
import type { ViewerTranslator } from '../../config/viewer-labels';
import { CodeText } from '../code/code-text';
import type { JsonRow } from './json-rows';
import type { JsonTarget } from './json-selection';
import { truncateStringSource } from './json-strings';

interface JsonTreeRowProps {
  ref: Ref<HTMLDivElement>;
  block: string;
  /** The position among the visible rows, by which the virtualiser measures the row. */
  index: number;
  row: JsonRow;
  lineNumber: number;
  /** Present if the row can be selected. */
  path: string | undefined;
  query: string;
  folded: boolean;
  /**
   * Passed apart from the row, because a container's comma is recorded on its closing row and the
   * opening row's own flag stays false.
   */
  hasComma: boolean;
  isCurrentHit: boolean;
  isSelected: boolean;
  /** Longer strings are shortened until the user expands them. */
  stringLimit: number;
  isStringExpanded: boolean;
  translate: ViewerTranslator;
  onToggleFold(): void;
  onToggleString(): void;
  onSelect(target: JsonTarget, element: Element, dragged: boolean): void;
}

const INDENT_PX = 18;
const DRAG_THRESHOLD_PX = 3;

export function JsonTreeRow(props: JsonTreeRowProps) {
  const {
    ref,
    block,
    index,
    row,
    path,
    query,
    folded,
    hasComma,
    isCurrentHit,
    isSelected,
    stringLimit,
    translate,
  } = props;
  const findIn = createMatcher(query);
  // Marks just the first match in a text, even if there are more.
  const marked = (text: string) => (
    <CodeText
      text={text}
      decorations={findIn(text)
        .slice(0, 1)
        .map((hit) => ({ ...hit, className: `${block}__hit` }))}
    />
  );
  // A row without a path gets no handler, which also takes the button role and tab stop from its
  // targets.
  const onSelect = path === undefined ? undefined : props.onSelect;

  const source = row.valuePreview ?? '';
  // A string that is cut off, such as `"abc`, has no closing quote to strip. It is shown as
  // written, without shortening or a toggle.
  const isString = row.kind === 'string' && source.length > 1 && source.endsWith('"');
  const content = isString ? source.slice(1, -1) : '';
  // Counts source units, so an escaped line break counts as two.
  const isLong = content.length > stringLimit;
  // Searches the whole source, not the shortened text, so that a match beyond the cut still opens
  // the string. The toggle is disabled meanwhile, as collapsing could hide the match.
  const hasMatch = isLong && findIn(source).length > 0;
  const isWhole = !isLong || hasMatch || props.isStringExpanded;
  const stringLabel = translate(isWhole ? 'json.collapseString' : 'json.expandString');

  return (
    <div
      ref={ref}
      className={classNames(
        `${block}__row`,
        isCurrentHit && 'is-current',
        onSelect && 'is-selectable',
        isSelected && 'is-selected',
      )}
      data-index={index}
      data-json-path={path}
    >
      <span className={`${block}__line-number`} aria-hidden="true">
        {props.lineNumber}
      </span>
      <span className={`${block}__main`} style={{ paddingInlineStart: (row.depth + 1) * INDENT_PX }}>
        {row.role === 'open' && (
          <button
            type="button"
            className={classNames(`${block}__fold`, folded && 'is-collapsed')}
            aria-label={translate(folded ? 'json.unfold' : 'json.fold')}
            aria-expanded={!folded}
            onClick={props.onToggleFold}
          >
            <ChevronDownIcon width={12} height={12} />
          </button>
        )}
        {row.keyPreview !== undefined && (
          <>
            <SelectionTarget className={`${block}__key`} target="key" onSelect={onSelect}>
              {marked(row.keyPreview)}
            </SelectionTarget>
            {': '}
          </>
        )}
        <SelectionTarget
          className={`${block}__value is-${folded ? 'summary' : row.kind}`}
          target="value"
          onSelect={onSelect}
        >
          {isString ? (
            <>
              "
              <span data-json-string="">
                {marked(isWhole ? content : truncateStringSource(content, stringLimit))}
              </span>
              "
            </>
          ) : (
            (containerText(row, folded) ?? marked(source))
          )}
        </SelectionTarget>
        {isLong && (
          <button
            type="button"
            className={`${block}__string-toggle`}
            aria-label={stringLabel}
            title={stringLabel}
            aria-expanded={isWhole}
            disabled={hasMatch}
            onClick={props.onToggleString}
          >
            {isWhole ? <ShrinkIcon width={12} height={12} /> : <ExpandIcon width={12} height={12} />}
          </button>
        )}
        {hasComma && ','}
      </span>
    </div>
  );
}

interface SelectionTargetProps {
  className: string;
  target: JsonTarget;
  onSelect: JsonTreeRowProps['onSelect'] | undefined;
  children: ReactNode;
}

/** A span in the role of a button, because the text of a real button cannot be marked with the pointer. */
function SelectionTarget({ className, target, onSelect, children }: SelectionTargetProps) {
  // A ref, since the press position is needed only at the click and must not cause a render.
  const pressed = useRef({ x: 0, y: 0 });
  // The larger of the two distances counts. From (100, 50) to (102, 54) it is 4, a drag; exactly 3
  // is still a click.
  const hasMoved = ({ clientX, clientY }: MouseEvent) =>
    Math.max(Math.abs(clientX - pressed.current.x), Math.abs(clientY - pressed.current.y)) >
    DRAG_THRESHOLD_PX;

  // Stays undefined without a handler, so the spread adds nothing and a plain span remains.
  const asButton: ComponentProps<'span'> | undefined = onSelect && {
    role: 'button',
    tabIndex: 0,
    onPointerDown: ({ clientX, clientY }) => {
      pressed.current = { x: clientX, y: clientY };
    },
    // Marking text inside the span ends in a click too, so the handler is told whether the pointer
    // was dragged.
    onClick: (event) => onSelect(target, event.currentTarget, hasMoved(event)),
    onKeyDown: (event) => {
      // A span doesn't turn these keys into clicks as a real button does.
      if (event.key !== 'Enter' && event.key !== ' ') return;
      // Keeps Space from scrolling the page.
      event.preventDefault();
      onSelect(target, event.currentTarget, false);
    },
  };
  return (
    <span className={className} data-selection-target={onSelect && target} {...asButton}>
      {children}
    </span>
  );
}

/**
 * Gives the text of a container row. Undefined for a scalar makes the caller fall back to the
 * value's source.
 */
function containerText({ role, kind, childCount, childEnd }: JsonRow, folded: boolean): string | undefined {
  if (role === 'scalar') return undefined;
  // The container's end hasn't been read yet, so its count may still grow and is left out.
  if (folded && childEnd < 0) return kind === 'object' ? '{…}' : '[…]';
  // A folded array of three reads `[…] 3 items`.
  if (folded) return kind === 'object' ? `{…} ${childCount} keys` : `[…] ${childCount} items`;
  // Destructuring splits the two-character string into its opening and closing bracket.
  const [opening, closing] = kind === 'object' ? '{}' : '[]';
  return role === 'open' ? opening : closing;
}
