/*
 * Lays out a label, a description, a control and an error, and ties them together for assistive
 * technology. The ids of the parts are derived from the field's `id`, and the `children` function
 * receives them as props to spread on its control. The caller must therefore keep `id` unique in
 * the page and pass the props on.
 */
import './form-field.css';
import { classNames } from '@ui-base/text/class-names';
import { AlertIcon } from '@workspace-ui/components/error-content/alert-icon';
import type { ReactNode } from 'react';

/** The props that associate a control with its label and messages. */
export interface FieldControlProps {
  id: string;
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
  'aria-invalid'?: true;
}

export interface FormFieldProps {
  id: string;
  label?: ReactNode;
  description?: ReactNode;
  /** Puts the description above a control whose open panel would cover it. */
  descriptionFirst?: boolean;
  error?: ReactNode;
  invalid?: boolean;
  /** Several controls under one label. */
  group?: boolean;
  children?(control: FieldControlProps): ReactNode;
}

/**
 * `invalid` follows `error` unless it is given. An explicit false hides even a given error, while
 * true without an error marks the field and leaves the message box empty.
 */
export function FormField({
  id,
  label,
  description,
  descriptionFirst = false,
  error,
  invalid = Boolean(error),
  group = false,
  children,
}: FormFieldProps) {
  // A label can point at one control only, so a group uses a fieldset with a legend instead.
  const Container = group ? 'fieldset' : 'div';
  const labelId = `${id}-label`;
  const hasLabel = label !== undefined && label !== null;
  const descriptionLine = description && (
    <div id={`${id}-description`} className="kx-form-field__description">
      {description}
    </div>
  );
  // With the id `name`, a description and an error, this gives `name-description name-error`. With
  // neither, the joined string is empty and the attribute is left out.
  const described = [description && `${id}-description`, invalid && `${id}-error`].filter(Boolean);
  return (
    <Container className={classNames('kx-form-field', invalid && 'kx-form-field--error')}>
      {hasLabel && group && (
        <legend id={labelId} className="kx-form-field__label">
          {label}
        </legend>
      )}
      {hasLabel && !group && (
        <label id={labelId} htmlFor={id} className="kx-form-field__label">
          {label}
        </label>
      )}
      {descriptionFirst && descriptionLine}
      <div className="kx-form-field__control">
        {children?.({
          id,
          'aria-labelledby': hasLabel ? labelId : undefined,
          'aria-describedby': described.join(' ') || undefined,
          'aria-invalid': invalid || undefined,
        })}
      </div>
      {invalid && (
        <div id={`${id}-error`} role="alert" className="kx-form-field__error">
          {error && <AlertIcon />}
          {error}
        </div>
      )}
      {!descriptionFirst && descriptionLine}
    </Container>
  );
}
