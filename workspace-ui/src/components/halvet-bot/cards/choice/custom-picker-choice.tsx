/*
 * Offers the user's own answer as a button that opens a picker in one of three ways. The host's
 * onOpen takes over completely; otherwise a local open state shows the result of renderPicker or,
 * without that, the built-in directory dialog. The answer reaches onChoose through select in the
 * first case and through confirm in the other two.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, type RefObject, useRef } from 'react';
import { DirectoryPickerDialog } from '../directory/directory-picker-dialog';
import { usePickerOpen } from '../form/use-picker-open';
import { type CustomEntryProps, EditBadge } from './custom-entry';

export type CustomPickerRenderer = (picker: {
  value: string;
  triggerRef: RefObject<HTMLElement | null>;
  onCancel(): void;
  onConfirm(value: string): void;
}) => ReactNode;

interface CustomPickerChoiceProps extends CustomEntryProps {
  renderPicker?: CustomPickerRenderer;
  formatValue?(value: string): string;
}

/** The "other" entry as a button that opens a picker. */
export function CustomPickerChoice(props: CustomPickerChoiceProps) {
  const { selected, value, config, labels, disabled, renderPicker, formatValue, onChoose } = props;
  const { directoryPicker, onOpen } = config;
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = usePickerOpen(disabled);

  // The host's picker may answer after the card has gone, or while it submits.
  const select = useStableCallback((chosen: string) => {
    // React empties the ref on unmount, so null here means that the button has gone.
    if (triggerRef.current && !disabled) onChoose(chosen);
  });
  const open = () => {
    // The local state stays untouched on this path, so no second picker appears. The host reports
    // its own state through config.open, which feeds aria-expanded.
    if (onOpen) return onOpen({ value, select });
    directoryPicker?.onQueryChange?.('');
    setOpen(true);
  };
  const close = () => setOpen(false);
  // Tells directoryPicker of the choice first, then closes, then passes it on as the answer.
  // Cancelling just closes, so the earlier value stays.
  const confirm = (chosen: string) => {
    directoryPicker?.onSelectionChange?.(chosen);
    close();
    onChoose(chosen);
  };

  // The remembered text shows only while this entry is selected; once an option is chosen, the
  // button reads labels.other again.
  const hasValue = selected && value !== '';
  const text = hasValue ? (formatValue?.(value) ?? value) : labels.other;
  // The accessible name carries the raw value, the visible text the formatted one.
  return (
    <>
      <button
        ref={triggerRef}
        type="button"
        className={classNames(
          'kx-halvet-bot__interaction-custom kx-halvet-bot__interaction-picker-trigger',
          selected && 'kx-halvet-bot__interaction-custom--selected',
        )}
        aria-label={hasValue ? `${labels.other}: ${value}` : labels.other}
        aria-pressed={selected}
        aria-haspopup="dialog"
        aria-expanded={onOpen ? !disabled && Boolean(config.open) : isOpen}
        disabled={disabled}
        onClick={open}
      >
        <EditBadge />
        <span className="kx-halvet-bot__interaction-picker-value" title={hasValue ? text : undefined}>
          {text}
        </span>
      </button>
      {isOpen && renderPicker?.({ value, triggerRef, onCancel: close, onConfirm: confirm })}
      {isOpen && !renderPicker && directoryPicker && (
        <DirectoryPickerDialog
          picker={directoryPicker}
          value={value}
          labels={labels}
          triggerRef={triggerRef}
          onClose={close}
          onConfirm={confirm}
        />
      )}
    </>
  );
}
