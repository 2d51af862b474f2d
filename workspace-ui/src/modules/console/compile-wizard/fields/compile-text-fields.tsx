/*
 * Two controlled inputs for a compile task, a required single line for the name and a text area
 * for the instruction. Both take value, disabled state and change handler from the `FieldState`
 * and keep no state of their own.
 */
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { TextArea } from '@workspace-ui/components/fields/text-area';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import type { FieldState } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';

interface CompileTextFieldProps {
  field: FieldState;
  /** The bot's description of the field, shown as its tooltip. */
  hint?: string;
}

export function CompileNameField({ field, question, hint }: CompileTextFieldProps & { question: string }) {
  // The question stands in as the placeholder. The props after the spread win over `controlProps`
  // if both set the same one.
  return (
    <TextInput
      {...field.controlProps}
      name="answer"
      required
      className="kx-halvet-bot__compile-name"
      placeholder={question}
      title={hint}
      disabled={field.disabled}
      value={field.value}
      onChange={(event) => field.onChange(event.target.value)}
    />
  );
}

/**
 * Unlike the name, the instruction isn't marked as required and may stay empty.
 */
export function CompileInstructionField({ field, hint }: CompileTextFieldProps) {
  return (
    <TextArea
      {...field.controlProps}
      name="answer"
      rows={3}
      className="kx-halvet-bot__compile-instruction"
      placeholder={compileCardLabels().instructionsPlaceholder}
      title={hint}
      disabled={field.disabled}
      value={field.value}
      onChange={(event) => field.onChange(event.target.value)}
    />
  );
}
