/*
 * Renders a question's options as one radio group and works out which entry is selected. That
 * depends on value, which the parent owns, and on a local state that remembers the user's own text
 * and whether it was chosen. Options and the custom entry both report through onChange, and the
 * custom entry has two forms, with or without a picker.
 */
import './choice-group.css';
import '@ui-base/theme/visually-hidden.css';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { useId, useState } from 'react';
import { optionValue } from '../form/answer-rules';
import type { ChoiceRequest, RepairRequest } from '../interaction-request';
import { ChoiceOption } from './choice-option';
import { CustomPickerChoice, type CustomPickerRenderer } from './custom-picker-choice';
import { CustomTextChoice } from './custom-text-choice';

interface ChoiceGroupProps {
  request: ChoiceRequest | RepairRequest;
  controlProps: FieldControlProps;
  value: string | undefined;
  labels: InteractionTexts;
  disabled: boolean;
  /** Returns the text to show when an option's label is cut off. */
  optionTooltip?(value: string): string | undefined;
  isOptionDisabled?(value: string): boolean;
  renderCustomPicker?: CustomPickerRenderer;
  formatCustomValue?(value: string): string;
  onChange(value: string): void;
}

/** The options of a question, followed by an entry for the user's own answer where that is allowed. */
export function ChoiceGroup(props: ChoiceGroupProps) {
  const { request, controlProps, value, labels, disabled, renderCustomPicker, onChange } = props;
  const name = useId();
  // isChosen is needed besides value: if the user's own text equals an option's id, value alone
  // would select that option.
  const [custom, setCustom] = useState({ isChosen: false, text: '' });

  const options = request.options.map((option) => {
    const id = optionValue(option);
    return { option, id, isAvailable: !props.isOptionDisabled?.(id) };
  });
  // A value that matches no available option counts as the user's own answer. With the options a
  // and b, where b is disabled, the values b and c are custom, while a is not.
  const isCustomValue =
    value !== undefined && !options.some(({ id, isAvailable }) => isAvailable && id === value);
  const customText = isCustomValue ? value : custom.text;
  // Only a choice request can allow an own answer. A bare true gives an empty config, which leads
  // to the text entry unless renderCustomPicker is set.
  const allowed = request.kind === 'choice' && request.allowCustomInput;
  const config = typeof allowed === 'object' ? allowed : {};
  const hasPicker = Boolean(renderCustomPicker || config.onOpen || config.directoryPicker);

  const chooseOption = (id: string) => {
    // Keeps the user's text: after "x" and then option a, value is a, but customText is still "x"
    // for a return to the custom entry.
    setCustom({ isChosen: false, text: customText });
    onChange(id);
  };
  const customEntry = {
    selected: custom.isChosen || isCustomValue,
    value: customText,
    config,
    labels,
    disabled,
    onChoose(text: string) {
      setCustom({ isChosen: true, text });
      onChange(text);
    },
  };

  return (
    <div
      {...controlProps}
      role="radiogroup"
      aria-label={typeof request.question === 'string' ? request.question : labels.answer}
      className="kx-halvet-bot__interaction-choices"
    >
      {options.map(({ option, id, isAvailable }, index) => (
        <ChoiceOption
          key={id}
          option={option}
          index={index}
          name={name}
          checked={!custom.isChosen && isAvailable && id === value}
          disabled={disabled || !isAvailable}
          tooltip={props.optionTooltip?.(id)}
          onSelect={() => chooseOption(id)}
        />
      ))}
      {allowed && !hasPicker && <CustomTextChoice {...customEntry} name={name} group={controlProps} />}
      {allowed && hasPicker && (
        <CustomPickerChoice
          {...customEntry}
          renderPicker={renderCustomPicker}
          formatValue={props.formatCustomValue}
        />
      )}
    </div>
  );
}
