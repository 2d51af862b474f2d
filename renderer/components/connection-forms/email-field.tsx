/*
 * Renders a labelled email input that reports its text rather than the change event. The caller
 * owns the value and decides when it is invalid.
 */
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Input, type InputProps } from 'antd';
import { useId } from 'react';

interface EmailFieldProps extends Omit<InputProps, 'onChange'> {
  language: InterfaceLanguage;
  isInvalid: boolean;
  onChange: (email: string) => void;
}

export function EmailField({ language, isInvalid, onChange, ...input }: EmailFieldProps) {
  const id = useId();
  // The order of the props matters: the caller's override those from FormField, while the type,
  // status, placeholder and change handler come last and can't be overridden.
  return (
    <FormField
      id={id}
      label={pickText(language, '邮箱', 'Email')}
      error={isInvalid && pickText(language, '请输入有效的邮箱地址', 'Please enter a valid email address')}
    >
      {(control) => (
        <Input
          {...control}
          {...input}
          type="email"
          status={isInvalid ? 'error' : undefined}
          placeholder="name@example.com"
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </FormField>
  );
}
