/*
 * Shows the target recommendations as a choice and adds an entry for another directory, which
 * opens a tree picker when a client is available. The field's value is the plain URI, while
 * labels, tooltips and custom values go through `displayHalvetUri`. A blocked recommendation takes
 * the place of all usable ones, so that only the custom entry is left to choose.
 */
import { uriBaseName } from '@shared/slash-paths';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { ContextTreePickerDialog } from '@workspace-ui/components/context-picker/compile/context-tree-picker-dialog';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { ChoiceGroup } from '@workspace-ui/components/halvet-bot/cards/choice/choice-group';
import type { CustomPickerRenderer } from '@workspace-ui/components/halvet-bot/cards/choice/custom-picker-choice';
import type { FieldState } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import type { TargetRecommendations } from '../flow/target-recommendations';
import type { FieldScope } from './field-scope';

interface CompileTargetFieldProps {
  field: FieldState;
  scope: FieldScope;
  question: string;
  targets: TargetRecommendations;
}

/** The recommended output directories as options, and an entry for any other directory. */
export function CompileTargetField({ field, scope, question, targets }: CompileTargetFieldProps) {
  const { usable, blocked } = targets;
  const { saveToDirectory, customDirectory } = compileCardLabels();
  const describe = (uri: string) => saveToDirectory(displayHalvetUri(uri));
  // The blocked URI stays visible with its description as the reason, and `isOptionDisabled` below
  // keeps it from being chosen.
  const options = blocked
    ? [{ value: blocked.uri, label: describe(blocked.uri), description: blocked.description }]
    : usable.map((uri) => ({ value: uri, label: describe(uri) }));

  // The dialog starts from the current value, or from no selection if the field is empty. It hands
  // over a list of which only the first entry counts, and confirming an empty list does nothing.
  const renderPicker: CustomPickerRenderer = ({ triggerRef, onCancel, onConfirm }) => (
    <ContextTreePickerDialog
      mode="target"
      question={question}
      initial={field.value ? [{ uri: field.value, name: uriBaseName(field.value), type: 'directory' }] : []}
      scope={scope}
      triggerRef={triggerRef}
      onOpenUri={scope.onOpenUri}
      onCancel={onCancel}
      onConfirm={([chosen]) => chosen && onConfirm(chosen.uri)}
    />
  );
  // An empty value is passed as undefined, so that it means no choice instead of a custom value.
  // Without a client no picker is passed, and the directory is typed.
  return (
    <div className="kx-halvet-bot__compile-target">
      <ChoiceGroup
        request={{ kind: 'choice', question, options, allowCustomInput: { placeholder: customDirectory } }}
        controlProps={field.controlProps}
        value={field.value || undefined}
        labels={{ ...interactionTexts(), other: customDirectory }}
        disabled={field.disabled}
        optionTooltip={displayHalvetUri}
        isOptionDisabled={(uri) => uri === blocked?.uri}
        formatCustomValue={describe}
        renderCustomPicker={scope.client && renderPicker}
        onChange={field.onChange}
      />
    </div>
  );
}
