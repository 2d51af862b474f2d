/*
 * Decides the order in which the cards of a request are asked, and derives the output type that
 * titles and defaults depend on. Both work on built-in card types, so cards of other types keep
 * their relative order. The output type is looked up from the most explicit source to the vaguest,
 * ending with words in the prompt.
 */
import { uriBaseName } from '@shared/slash-paths';
import { skillDirectoryUri } from '@workspace-ui/compile/uri-rules';
import {
  answeredText,
  type BuiltInCardType,
  builtInType,
  type CardAnswers,
  type CompileCard,
  type CompileCardGroup,
  findCard,
} from '../compile-card';
import type { EarlierAnswers } from './earlier-answers';

const OUTPUT_OF_SKILL = new Map([
  ['daily-report', 'markdown'],
  ['llm-wiki', 'wiki'],
]);

const isOfType =
  (...types: BuiltInCardType[]) =>
  (card: CompileCard) =>
    types.some((type) => type === builtInType(card));

/** The target's recommendations are made from these answers. */
const isNeededByTarget = isOfType('compile_name', 'compile_source', 'compile_output_type');

/** Returns the cards in the order in which they are shown. */
export function orderCompileCards({ cards }: CompileCardGroup): CompileCard[] {
  const last = [
    ...cards.filter(isOfType('compile_instruction')),
    ...cards.filter(isOfType('compile_schedule')),
  ];
  const first = cards.filter((card) => !last.includes(card));
  const targetIndex = first.findIndex(isOfType('compile_target'));
  // Without a target there is nothing to move, and `splice(-1)` would cut off the last card.
  // Otherwise `first` keeps the cards before the target: skill, target, name, schedule, source
  // becomes skill, name, source, target, schedule.
  const fromTarget = targetIndex < 0 ? [] : first.splice(targetIndex);
  return [
    ...first,
    ...fromTarget.filter(isNeededByTarget),
    ...fromTarget.filter((card) => !isNeededByTarget(card)),
    ...last,
  ];
}

/** Returns the answered output type, else the one that the skill or the prompt suggests. */
export function compileOutputType(
  group: CompileCardGroup,
  answers: CardAnswers,
  earlier: EarlierAnswers,
): string | undefined {
  // A skill that is the only option counts as chosen even before the user has answered.
  const skill = answeredText(group, answers, 'compile_skill') ?? earlier.skill ?? onlyCandidate(group);
  return (
    answeredText(group, answers, 'compile_output_type') ??
    earlier.output ??
    outputTypeFromSkillUri(skill) ??
    outputTypeFromPrompt(earlier.prompt)
  );
}

function onlyCandidate(group: CompileCardGroup): string | undefined {
  const request = findCard(group, 'compile_skill')?.request;
  return request?.kind === 'choice' && request.options.length === 1 ? request.options[0]?.value : undefined;
}

/**
 * Any other skill gives undefined, which leaves the decision to the prompt.
 */
const outputTypeFromSkillUri = (uri = ''): string | undefined =>
  OUTPUT_OF_SKILL.get(uriBaseName(skillDirectoryUri(uri)));

function outputTypeFromPrompt(prompt = ''): string | undefined {
  // Tested before the wiki, so "daily report from the wiki" gives `markdown`.
  if (/日报|daily report/i.test(prompt)) return 'markdown';
  return /wiki/i.test(prompt) ? 'wiki' : undefined;
}
