/*
 * Renders the closed select: a button with the current value, placed in an input frame unless the
 * variant is "simple". When several values can be chosen, the frame also shows them as removable
 * tags beside the button, as many as fit, followed by a count of the rest. The selection comes in
 * as option records, and removing a tag is reported through `onRemove`, so nothing about the value
 * is stored here.
 */
import { classNames } from '@ui-base/text/class-names';
import { InputFrame, type InputSize } from '@workspace-ui/components/fields/text-input';
import { ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type ComponentProps, type CSSProperties, Fragment, type ReactNode, type Ref, useRef } from 'react';
import type { SelectLabels } from './select-labels';
import { optionLabelText, type SelectOptionRecord } from './select-options';
import { useVisibleTagCount } from './visible-tags';

/** The props of `Select` for its closed appearance. */
export interface SelectLookProps {
  /** "simple" is a button without a frame. */
  variant?: 'input' | 'simple';
  size?: InputSize;
  placeholder?: string;
  /**
   * The upper limit for tags, 2 by default; a narrow frame may show fewer. Five selected options
   * with room for two give two tags and "+3".
   */
  maxTagCount?: number;
  /**
   * Replaces the whole value, so it also turns off the tags of a multiple select.
   */
  renderValue?(selected: readonly SelectOptionRecord[]): ReactNode;
  className?: string;
  style?: CSSProperties;
}

interface SelectTriggerProps extends SelectLookProps {
  /**
   * Attached to the input frame, so it stays unset in the "simple" variant, which has none.
   */
  frameRef: Ref<HTMLSpanElement>;
  /** The button's props, including its ref. */
  button: ComponentProps<'button'>;
  selected: readonly SelectOptionRecord[];
  multiple: boolean;
  open: boolean;
  labels: SelectLabels;
  onRemove(value: string): void;
}

export function SelectTrigger(props: SelectTriggerProps) {
  const { variant = 'input', size, className, style, button, selected, open } = props;
  const isSimple = variant === 'simple';
  // With tags, the value inside the button is visually hidden rather than left out, because it
  // still gives the button its accessible name.
  const hasTags = !isSimple && props.multiple && !props.renderValue && selected.length > 0;
  const trigger = (
    <button
      {...button}
      type="button"
      className={classNames(
        'kx-select__trigger',
        hasTags && 'kx-select__trigger--tags',
        isSimple && 'kx-select kx-select--simple',
        isSimple && className,
      )}
      style={isSimple ? style : undefined}
    >
      <span className={hasTags ? 'kx-select__accessible-value kx-visually-hidden' : 'kx-select__value'}>
        {selectedContent(props)}
      </span>
      <ChevronDownIcon className="kx-select__arrow" />
    </button>
  );
  // Without a frame, the button itself carries the caller's class name and style.
  if (isSimple) return trigger;
  return (
    <InputFrame
      ref={props.frameRef}
      size={size}
      disabled={button.disabled}
      className={classNames('kx-select', hasTags && 'kx-select--tags', className)}
      style={style}
      data-open={open || undefined}
      onClick={({ target, currentTarget }) => {
        // A click on the frame's empty space or on a tag's label counts as a click on the trigger.
        // Clicks that come from a button are left alone: that keeps the remove buttons from
        // opening the list, and stops the forwarded click, which bubbles up to this handler again,
        // from repeating without end.
        if (!(target as Element).closest('button')) {
          currentTarget.querySelector<HTMLElement>('.kx-select__trigger')?.click();
        }
      }}
    >
      {hasTags && <SelectTags {...props} />}
      {trigger}
    </InputFrame>
  );
}

/** Returns the trigger's content: `renderValue`, else the selected labels, else the placeholder. */
export function selectedContent({
  renderValue,
  selected,
  placeholder,
  labels,
}: Pick<SelectTriggerProps, 'renderValue' | 'selected' | 'placeholder' | 'labels'>): ReactNode {
  if (renderValue) return renderValue(selected);
  // The placeholder is not reached when `renderValue` is given, so that function must handle an
  // empty selection itself.
  if (!selected.length) {
    return <span className="kx-select__placeholder">{placeholder ?? labels.placeholder}</span>;
  }
  // Labels may be elements, so they are joined as nodes, not as a string; two options read as "The
  // apple, plum".
  return selected.map(({ value, label }, i) => (
    <Fragment key={value}>
      {i > 0 && ', '}
      {label}
    </Fragment>
  ));
}

/**
 * The tags stand outside the trigger because a button may not contain other buttons. A tag whose
 * option is disabled stays, but its remove button is disabled too.
 */
function SelectTags({ button, selected, labels, maxTagCount = 2, onRemove }: SelectTriggerProps) {
  const container = useRef<HTMLSpanElement>(null);
  // The count can be 0 in a very narrow frame, and then the whole selection is in the "+" tag.
  const count = useVisibleTagCount(container, selected.length, maxTagCount);
  const hidden = selected.slice(count);
  // A label without text, such as a lone icon, falls back to the value, so the tooltip and the
  // remove button still have a name.
  const textOf = ({ label, value }: SelectOptionRecord) => optionLabelText(label) || value;
  return (
    <span ref={container} className="kx-select__tags">
      {selected.slice(0, count).map((option) => (
        <span key={option.value} className="kx-select__tag">
          <span className="kx-select__tag-label" title={textOf(option)}>
            {option.label}
          </span>
          <button
            type="button"
            className="kx-select__tag-remove"
            disabled={button.disabled || option.disabled}
            aria-label={labels.remove(textOf(option))}
            onClick={() => onRemove(option.value)}
          >
            <RemoveIcon aria-hidden="true" />
          </button>
        </span>
      ))}
      {hidden.length > 0 && (
        // biome-ignore lint/a11y/useAriaPropsSupportedByRole: "+3" is meaningless to a screen reader
        <span
          className="kx-select__tag kx-select__tag-count"
          aria-label={labels.more(hidden.length)}
          title={hidden.map(textOf).join(', ')}
        >
          +{hidden.length}
        </span>
      )}
    </span>
  );
}
