/*
 * Turns a bot card of a built-in type into the typed question that the UI shows. The card type
 * picks a builder, which checks the payload fields it relies on and combines them with the card's
 * title. A builder gives up with undefined instead of repairing bad data, and
 * `parseCompileRequest` then drops the whole group of cards. Nothing is stored or changed here, so
 * the same card gives an equal question again.
 */
import { isFilledText, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { DEFAULT_TIMEZONE, isTimezone, readCardSchedule } from '@workspace-ui/compile/card-schedule';
import type {
  ChoiceRequest,
  InteractionOption,
  QuestionRequest,
  ScheduleRequest,
  TextRequest,
} from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { WireCard } from '../compile-card';

/** Returns the question that a built-in card asks, or nothing for an unknown type or a malformed payload. */
export function compileCardRequest(card: WireCard): QuestionRequest | undefined {
  const { suggested_value: suggested, current_value: current } = card.payload;
  switch (card.cardType) {
    case 'compile_output_type':
      return outputTypeRequest(card);
    case 'compile_skill':
      return skillRequest(card);
    case 'compile_source':
      return textRequest(card, { required: true, multiline: true, initialValue: '' });
    case 'compile_target':
    case 'compile_name':
      return textRequest(card, { required: true, multiline: false, initialValue: textOrNothing(suggested) });
    case 'compile_instruction':
      return textRequest(card, { required: false, multiline: true, initialValue: textOrNothing(current) });
    case 'compile_schedule':
      return scheduleRequest(card);
    default:
      return undefined;
  }
}

function outputTypeRequest({ title, payload }: WireCard): ChoiceRequest | undefined {
  const options = readOptions(payload.options, 'value');
  // An empty list is refused as well as a malformed one: custom input is off, so the user would
  // have nothing to pick.
  if (!options?.length) return undefined;
  // A suggestion counts only if it is one of the options. With options `wiki` and `daily_report`,
  // a suggested `pdf` leaves nothing preselected, and the card stays valid.
  const initialValue = options.find(({ value }) => value === payload.suggested_value)?.value;
  return { kind: 'choice', question: title, options, allowCustomInput: false, initialValue };
}

function skillRequest({ title, payload }: WireCard): ChoiceRequest | undefined {
  // Missing candidates become an empty list, which is truthy below, so the card is still shown and
  // takes a typed skill. Candidates that are present but malformed make the card invalid.
  const options = readOptions(payload.candidates ?? [], 'uri');
  return options && { kind: 'choice', question: title, options, allowCustomInput: true };
}

function readOptions(items: unknown, valueKey: 'value' | 'uri'): InteractionOption[] | undefined {
  if (!Array.isArray(items)) return undefined;
  const options: InteractionOption[] = [];
  // `recordOrEmpty` lets a stray entry such as `null` fail the label check below instead of
  // throwing while it is destructured.
  for (const { label, [valueKey]: value, description } of items.map(recordOrEmpty)) {
    if (!isFilledText(label) || !isFilledText(value)) return undefined;
    // Options are told apart by value alone, so two labels with the same value would make the
    // answer ambiguous.
    if (options.some((option) => option.value === value)) return undefined;
    options.push({ label, value, description: valueKey === 'uri' ? textOrNothing(description) : undefined });
  }
  return options;
}

function textRequest(
  { title, payload }: WireCard,
  input: Pick<TextRequest, 'required' | 'multiline' | 'initialValue'>,
): TextRequest | undefined {
  // The default replaces undefined but not null, so `suggested_values: null` fails the array check
  // and the card is refused.
  const { description, suggested_value, current_value, suggested_values: suggestions = [] } = payload;
  const isWellFormed =
    [description, suggested_value, current_value].every(
      (text) => text === undefined || typeof text === 'string',
    ) &&
    Array.isArray(suggestions) &&
    suggestions.every(isFilledText);
  return isWellFormed
    ? { kind: 'text', question: title, description: textOrNothing(description), ...input }
    : undefined;
}

function scheduleRequest({ title, payload }: WireCard): ScheduleRequest | undefined {
  // A card without `initial_value` starts as disabled. An explicit null doesn't get this default
  // and is refused by the schedule check.
  const { initial_value: wire = { frequency: 'disabled' } } = payload;
  const initialValue = readCardSchedule(wire);
  // The time zone is checked apart from the schedule, because the answer is later written with it.
  // A missing zone becomes `Asia/Shanghai`, while an unknown one such as `Mars/Base` rejects the
  // card.
  const timezone = recordOrEmpty(wire).timezone ?? DEFAULT_TIMEZONE;
  if (!initialValue || !isTimezone(timezone)) return undefined;
  return { kind: 'schedule', question: title, initialValue, timezone };
}
