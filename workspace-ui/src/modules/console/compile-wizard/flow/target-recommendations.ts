import { textOrNothing } from '@ui-base/records/plain-object';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { HOME_ALIAS_URI, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { spacesToUnderscores } from '@workspace-ui/compile/compile-name';
import {
  comparableUri,
  distinct,
  sourceTargetRelation,
  validTarget,
} from '@workspace-ui/compile/source-uris';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import {
  answeredText,
  type CardAnswers,
  type CompileCard,
  type CompileCardGroup,
  findCard,
} from '../compile-card';
import type { EarlierAnswers } from './earlier-answers';

export interface TargetContext {
  group: CompileCardGroup;
  answers: CardAnswers;
  earlier: EarlierAnswers;
  outputType?: string;
  userId?: string;
  /** The answer that the user gave to this card before going back to it. */
  kept?: InteractionAnswer;
}

export interface TargetRecommendations {
  usable: string[];
  /** Shown disabled, with the reason, when no recommendation is usable. */
  blocked?: { uri: string; description: string };
}

const SUFFIXES = new Map([
  ['markdown', '_daily_report'],
  ['daily_report', '_daily_report'],
  ['wiki', '_wiki'],
  ['report', '_report'],
]);

const outputTypeSuffix = (type = ''): string => SUFFIXES.get(type) ?? '';

export function recommendTargets(
  card: CompileCard,
  context: TargetContext,
  sources: readonly string[],
): TargetRecommendations {
  const { userId, kept } = context;
  const suggested = serverSuggestion(card, context);
  const valid = compileTargetSuggestions(suggested, context).filter(validTarget);
  const usable = valid.filter((uri) => !sourceTargetRelation(uri, sources, userId));
  const uri = valid.find((candidate) => !kept && candidate === suggested) ?? valid[0];
  const overlap = uri && usable.length === 0 && sourceTargetRelation(uri, sources, userId);
  if (!overlap) return { usable };
  const description = compileCardLabels().blockedTarget[overlap.relation](displayHalvetUri(overlap.source));
  return { usable, blocked: { uri, description } };
}

/** The bot's suggestion no longer fits once the user has chosen another kind of output than it expected. */
function serverSuggestion(card: CompileCard, { group, answers }: TargetContext): string | undefined {
  const chosen = outputTypeSuffix(answeredText(group, answers, 'compile_output_type'));
  const expected = outputTypeSuffix(
    textOrNothing(findCard(group, 'compile_output_type')?.payload.suggested_value),
  );
  const isOutdated = chosen !== '' && expected !== '' && chosen !== expected;
  return isOutdated ? undefined : validTarget(textOrNothing(card.payload.suggested_value));
}

/** Names a directory after the task in the shared and in the user's own resources. */
function compileTargetSuggestions(suggested: string | undefined, context: TargetContext): string[] {
  const { userId } = context;
  const name = directoryName(context);
  if (!name) return suggested ? [suggested] : [];
  const home = userId ? userRootUri(userId) : HOME_ALIAS_URI;
  const candidates = [`halvet://resources/${name}`, `${home}/resources/${name}`];
  const inServerSpelling = (uri: string) =>
    suggested && comparableUri(uri, userId) === comparableUri(suggested, userId) ? suggested : uri;
  return distinct(candidates.map(inServerSpelling));
}

function directoryName({ group, answers, earlier, outputType }: TargetContext): string | undefined {
  const name = spacesToUnderscores(
    (answeredText(group, answers, 'compile_name') ?? earlier.name ?? '').trim(),
  );
  const suffix = outputTypeSuffix(outputType);
  if (!suffix || ['', '.', '..'].includes(name) || /[/\\]/.test(name)) return undefined;
  return name.endsWith(suffix) ? name : name + suffix;
}
