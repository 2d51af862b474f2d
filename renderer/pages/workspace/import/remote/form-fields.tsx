import { Segmented } from '@renderer/components/controls/segmented';
import type { InterfaceLanguage } from '@shared/preferences';
import { Checkbox, Input, Select } from 'antd';
import { FieldGroup } from '../import-frame';
import type { RemoteImportFormValues } from './remote-import-form';

/** The props of every section of the remote import form. */
export interface FormSectionProps {
  values: RemoteImportFormValues;
  language: InterfaceLanguage;
  onChange(changes: Partial<RemoteImportFormValues>): void;
}

interface FieldProps<Value> {
  label: string;
  value: Value;
  onChange(value: Value): void;
}

interface ChoiceProps<Value> extends FieldProps<Value> {
  options: { value: NoInfer<Value>; label: string; disabled?: boolean }[];
}

interface TextFieldProps extends FieldProps<string> {
  placeholder: string;
  isSecret?: boolean;
}

export function TextField({ label, value, placeholder, isSecret, onChange }: TextFieldProps) {
  const Control = isSecret ? Input.Password : Input;
  return (
    <FieldGroup label={label}>
      <Control
        aria-label={label}
        value={value}
        placeholder={placeholder}
        autoComplete="off"
        spellCheck={false}
        onChange={(event) => onChange(event.target.value)}
      />
    </FieldGroup>
  );
}

export const ModeField = <Value extends string>({ label, value, options, onChange }: ChoiceProps<Value>) => (
  <FieldGroup label={label}>
    <Segmented<Value> aria-label={label} value={value} options={options} onChange={onChange} />
  </FieldGroup>
);

/** A select whose label is only its accessible name. */
export const Choice = <Value extends string>({ label, value, options, onChange }: ChoiceProps<Value>) => (
  <Select<Value>
    aria-label={label}
    value={value}
    options={options}
    popupMatchSelectWidth={false}
    onChange={(chosen) => onChange(chosen)}
  />
);

export const SelectField = <Value extends string>({
  label,
  value,
  options,
  onChange,
}: ChoiceProps<Value>) => (
  <FieldGroup label={label}>
    <Choice label={label} value={value} options={options} onChange={onChange} />
  </FieldGroup>
);

export const CheckField = ({ label, value, onChange }: FieldProps<boolean>) => (
  <Checkbox checked={value} onChange={(event) => onChange(event.target.checked)}>
    {label}
  </Checkbox>
);
