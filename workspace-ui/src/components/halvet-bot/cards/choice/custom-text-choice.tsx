/*
 * Renders the free-text entry of a choice group as a radio with a text field that exists only
 * while the entry is selected. Picking the radio and typing both report through the same
 * `onChoose`, so the parent holds the text and passes it back as `value`. Nothing is stored here.
 */
import { classNames } from '@ui-base/text/class-names';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { type CustomEntryProps, EditBadge } from './custom-entry';

interface CustomTextChoiceProps extends CustomEntryProps {
  name: string;
  group: FieldControlProps;
}

/**
 * Kept outside the component so that the ref callback has the same identity on every render. React
 * calls an inline ref callback again after each render, which would pull focus back into the input
 * at each keystroke.
 */
const focusOnMount = (input: HTMLInputElement | null) => input?.focus();

/** The "other" entry as a radio that turns into a text input. */
export function CustomTextChoice(props: CustomTextChoiceProps) {
  // `group` carries the error attributes of the whole field, and the text input repeats them
  // because it is the control the user edits.
  const { selected, value, config, labels, disabled, name, group, onChoose } = props;
  return (
    <div
      className={classNames(
        'kx-halvet-bot__interaction-custom',
        selected && 'kx-halvet-bot__interaction-custom--selected',
      )}
    >
      <label className="kx-halvet-bot__interaction-custom-choice">
        <input
          type="radio"
          className="kx-visually-hidden"
          name={name}
          checked={selected}
          disabled={disabled}
          onChange={() => onChoose(value)}
        />
        <EditBadge />
        <span className={selected ? 'kx-visually-hidden' : undefined}>{labels.other}</span>
      </label>
      {selected && (
        <input
          ref={disabled ? undefined : focusOnMount}
          name="custom-answer"
          className="kx-halvet-bot__interaction-custom-input"
          placeholder={config.placeholder ?? labels.other}
          aria-label={labels.other}
          aria-invalid={group['aria-invalid']}
          aria-describedby={group['aria-describedby']}
          disabled={disabled}
          value={value}
          onChange={(event) => onChoose(event.target.value)}
        />
      )}
    </div>
  );
}
