/*
 * Wraps one control in a `FormField` and lets the caller's configuration override its parts. The
 * wrapper supplies the `controlProps`, which go either to the caller's `render` or to the built-in
 * control.
 */
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type FieldControlProps, FormField } from '@workspace-ui/components/fields/form-field';
import type { ReactNode } from 'react';
import { type FieldState, type InteractionFieldConfig, isRetainedRenderer } from './interaction-fields';

interface InteractionFieldProps<Value> extends Omit<FieldState<Value>, 'controlProps'> {
  id: string;
  config?: InteractionFieldConfig<Value>;
  label?: ReactNode;
  description?: ReactNode;
  group?: boolean;
  /** Renders the built-in control. */
  children(control: FieldControlProps): ReactNode;
}

/** A form field whose label, description and control the caller's configuration may replace. */
export function InteractionField<Value>(props: InteractionFieldProps<Value>) {
  const { id, config = {}, value, disabled, error, group, onChange, children } = props;
  // The defaults apply only to undefined, so a configuration can remove a label or description by
  // setting it to null.
  const { render, label = props.label, description = props.description } = config;
  const isActive = useSurfaceActive();

  const renderControl = (controlProps: FieldControlProps) => {
    if (!render) return children(controlProps);
    // On an inactive surface, a custom renderer is dropped and its content loses its state, unless
    // it was marked with `retainFieldRenderer`. The built-in control stays mounted either way.
    const isShown = isActive || isRetainedRenderer(render);
    return isShown && render({ value, disabled, error, controlProps, onChange });
  };
  return (
    <FormField id={id} label={label} description={description} error={error} group={group}>
      {renderControl}
    </FormField>
  );
}
