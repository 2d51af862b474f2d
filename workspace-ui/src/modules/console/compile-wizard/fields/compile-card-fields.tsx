/*
 * Builds the form field of a compile card: the control that is drawn and the validation behind it.
 * `fieldRenderer` chooses a control by card type, and `compileCardFields` wraps it with a label
 * and a hint and merges in the host's settings. Validation goes through `checkCardAnswer` and
 * turns its code into a label. Without a client, the source and skill cards fall back to the
 * default control.
 */
import './compile-fields.css';
import { textOrNothing } from '@ui-base/records/plain-object';
import { withSignal } from '@workspace-ui/client/request-options';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { hiddenLabel } from '@workspace-ui/components/halvet-bot/cards/form/hidden-label';
import {
  type FieldRenderer,
  type InteractionFieldConfig,
  type InteractionFields,
  retainFieldRenderer,
} from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import { checkCardAnswer } from '../checks/answer-checks';
import type { CompileCard } from '../compile-card';
import type { TargetRecommendations } from '../flow/target-recommendations';
import { CompileSkillField } from './compile-skill-field';
import { CompileSourceField } from './compile-source-field';
import { CompileTargetField } from './compile-target-field';
import { CompileInstructionField, CompileNameField } from './compile-text-fields';
import type { FieldScope } from './field-scope';

interface CardFieldInput {
  scope: FieldScope;
  question: string;
  suggestedSources: readonly string[];
  /** The sources chosen so far. */
  sources: readonly string[];
  targets: TargetRecommendations;
  userId?: string;
}

/** Returns the control and the validation of a built-in card, with the host's own field settings merged in. */
export function compileCardFields(card: CompileCard, input: CardFieldInput): InteractionFields | undefined {
  const hostFields = card.options?.fields;
  // The schedule card has no control or check here, so the host's settings pass through untouched.
  if (card.cardType === 'compile_schedule') return hostFields;
  const { scope, question, sources, userId } = input;
  const { client, requestOptions } = scope;
  const render = fieldRenderer(card, input);
  // Without a client there is no picker and the URIs have to be typed, so the field shows a hint
  // on how to write them.
  const isTypedSource = card.cardType === 'compile_source' && !client;

  const validate: InteractionFieldConfig['validate'] = async (value, answer, { signal }) => {
    // Built anew for each validation, so that its requests carry that run's signal. Without a
    // client, `server` is undefined and just the local rules apply.
    const server = client && { client, options: withSignal(requestOptions, signal) };
    const code = await checkCardAnswer(card.cardType, value, { server, sources, userId });
    // The host's validation runs once the built-in check has passed, so it can add rules but not
    // lift one.
    return code ? compileCardLabels()[code] : hostFields?.value?.validate?.(value, answer, { signal });
  };
  // The order of the keys matters. The host's settings may replace the label, control and
  // description, but `validate` comes after them, because it already calls the host's function;
  // placed earlier, it would be overwritten and the built-in check lost.
  const value = {
    label: render && hiddenLabel(question),
    render: render && retainFieldRenderer(render),
    description: isTypedSource ? compileCardLabels().sourceUriHint : undefined,
    ...hostFields?.value,
    validate,
  };
  // Host settings for fields other than `value` are kept as they are.
  return { ...hostFields, value };
}

/** Returns nothing where the card's default control serves. */
function fieldRenderer(
  { cardType, request, payload }: CompileCard,
  { scope, question, suggestedSources, targets }: CardFieldInput,
): FieldRenderer | undefined {
  const hint = textOrNothing(payload.description);
  switch (cardType) {
    case 'compile_name':
      return (field) => <CompileNameField field={field} question={question} hint={hint} />;
    case 'compile_instruction':
      return (field) => <CompileInstructionField field={field} hint={hint} />;
    case 'compile_target':
      return (field) => (
        <CompileTargetField field={field} scope={scope} question={question} targets={targets} />
      );
    case 'compile_source':
      // The source control browses the server, so it needs a client.
      if (!scope.client) return undefined;
      return (field) => (
        <CompileSourceField field={field} scope={scope} question={question} suggestions={suggestedSources} />
      );
    case 'compile_skill': {
      // The candidates come from the options of a choice, so another kind of request keeps its
      // default control.
      if (!scope.client || request.kind !== 'choice') return undefined;
      // Options without a value drop out here: values `x`, undefined and `y` give `x` and `y`.
      const candidates = request.options.flatMap(({ value }) => value ?? []);
      return (field) => (
        <CompileSkillField field={field} scope={scope} question={question} candidates={candidates} />
      );
    }
    default:
      return undefined;
  }
}
