import { uriBaseName } from '@shared/slash-paths';
import { textOrNothing } from '@ui-base/records/plain-object';
import { displayHalvetUri, uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { HOME_ALIAS_URI, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { spacesToUnderscores } from '@workspace-ui/compile/compile-name';
import { comparableUri, sourceTargetRelation, validTarget } from '@workspace-ui/compile/source-uris';
import { encodeListedUri } from '@workspace-ui/compile/uri-rules';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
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
  const { userId } = context;
  const valid = compileTargetSuggestions(serverSuggestion(card, context), context).filter(validTarget);
  const usable = valid.filter((uri) => !sourceTargetRelation(uri, sources, userId));
  const [uri] = valid;
  const overlap = uri && usable.length === 0 && sourceTargetRelation(uri, sources, userId);
  if (!overlap) return { usable };
  const description = compileCardLabels().blockedTarget[overlap.relation](displayHalvetUri(overlap.source));
  return { usable, blocked: { uri, description } };
}

/**
 * The bot's suggestion no longer fits once the user has chosen another kind of output than it expected. A directory that
 * it has named after the task follows the name that was typed: the suggested one may belong to another task.
 */
function serverSuggestion(card: CompileCard, { group, answers }: TargetContext): string | undefined {
  const chosen = outputTypeSuffix(answeredText(group, answers, 'compile_output_type'));
  const expected = outputTypeSuffix(
    textOrNothing(findCard(group, 'compile_output_type')?.payload.suggested_value),
  );
  const isOutdated = chosen !== '' && expected !== '' && chosen !== expected;
  const target = isOutdated ? undefined : validTarget(textOrNothing(card.payload.suggested_value));
  const name = answeredText(group, answers, 'compile_name');
  const suggestedName = textOrNothing(findCard(group, 'compile_name')?.payload.suggested_value);
  if (!target || !name || !suggestedName || name === suggestedName) return target;
  const isNamesake = spacesToUnderscores(uriDisplayName(target)) === spacesToUnderscores(suggestedName);
  return isNamesake ? target.slice(0, -uriBaseName(target).length) + spacesToUnderscores(name) : target;
}

/**
 * The bot's suggestion comes first, as the user may have seen it in the confirmation. Directories named after the
 * task follow, in the shared and in the user's own resources.
 */
function compileTargetSuggestions(suggested: string | undefined, context: TargetContext): string[] {
  const { userId } = context;
  const name = directoryName(context);
  const home = userId ? encodeListedUri(userRootUri(userId)) : HOME_ALIAS_URI;
  const named = name ? [`halvet://resources/${name}`, `${home}/resources/${name}`] : [];
  if (!suggested) return named;
  const isOther = (uri: string) => comparableUri(uri, userId) !== comparableUri(suggested, userId);
  return [suggested, ...named.filter(isOther)];
}

function directoryName({ group, answers, earlier, outputType }: TargetContext): string | undefined {
  const name = spacesToUnderscores(
    (answeredText(group, answers, 'compile_name') ?? earlier.name ?? '').trim(),
  );
  const suffix = outputTypeSuffix(outputType);
  if (!suffix || ['', '.', '..'].includes(name) || /[/\\]/.test(name)) return undefined;
  return name.endsWith(suffix) ? name : name + suffix;
}
