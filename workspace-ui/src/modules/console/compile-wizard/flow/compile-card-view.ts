/*
 * Works out how one card appears: its title, its fields and the value it starts with. Sources and
 * targets are derived first because the fields and the initial value both build on them. An answer
 * kept from an earlier visit takes precedence over suggestions. Cards that aren't built in, or
 * whose request has another kind, pass through with the host's fields.
 */
import { parseSourceUris, validTarget, withoutReadOnlyLines } from '@workspace-ui/compile/source-uris';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import type { InteractionProps } from '@workspace-ui/components/halvet-bot/cards/interaction-props';
import type {
  InteractionAnswer,
  QuestionRequest,
} from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { type BuiltInCardType, builtInType, type CompileCard } from '../compile-card';
import { compileCardFields } from '../fields/compile-card-fields';
import type { FieldScope } from '../fields/field-scope';
import { botSources, suggestedCompileSources } from './suggested-sources';
import { recommendTargets, type TargetContext } from './target-recommendations';

export interface CardViewContext extends TargetContext {
  scope: FieldScope;
  userTurn?: HalvetBotMessage;
  /** The answer that the user gave to this card before going back to it. */
  kept?: InteractionAnswer;
  /** The user chose to edit the suggestions. */
  manual: boolean;
}

type CardView = Pick<InteractionProps, 'request' | 'fields' | 'className'>;

/** Returns the request and the fields with which a card is shown, given everything answered so far. */
export function compileCardView(card: CompileCard, context: CardViewContext): CardView {
  const className = `kx-halvet-bot__compile-card kx-halvet-bot__compile-card--${card.cardType}`;
  const type = builtInType(card);
  const { request } = card;
  if (!type || (request.kind !== 'text' && request.kind !== 'choice' && request.kind !== 'schedule')) {
    return { request, fields: card.options?.fields, className };
  }

  const { scope, userTurn, earlier, kept, userId } = context;
  const question = compileCardTitle(type, context.outputType);
  const sources = selectedSources(context);
  // Recommendations are made for the target card alone. The empty list lets the other types share
  // the code below.
  const targets = type === 'compile_target' ? recommendTargets(card, context, sources) : { usable: [] };
  const suggestedSources =
    type === 'compile_source' ? suggestedCompileSources(card, userTurn, earlier.prompt) : [];
  const fields = compileCardFields(card, { scope, question, suggestedSources, sources, targets, userId });

  let shown: QuestionRequest;
  if (request.kind === 'schedule') {
    // The kept answer is used only if it is a schedule too, since the value of another kind
    // wouldn't fit the request.
    shown = { ...request, initialValue: kept?.kind === 'schedule' ? kept.value : request.initialValue };
  } else {
    shown = { ...request, initialValue: initialText(card, request.initialValue, targets.usable, context) };
  }
  // Only the plain source text area has room for the description. The other fields show it as a tooltip.
  if (shown.kind === 'text' && (type !== 'compile_source' || scope.client)) shown.description = undefined;
  // The question is set last and replaces the bot's own wording with the title.
  return { request: { ...shown, question }, fields, className };
}

function compileCardTitle(type: BuiltInCardType, outputType: string | undefined): string {
  const labels = compileCardLabels();
  // Copied because the assignments below would otherwise change `labels.titles` itself.
  const titles = { ...labels.titles };
  if (outputType === 'wiki') {
    titles.compile_source = labels.sourceTitleWiki;
    titles.compile_target = labels.targetTitleWiki;
    titles.compile_skill = labels.skillTitleWiki;
  } else if (outputType === 'markdown' || outputType === 'daily_report') {
    titles.compile_source = labels.sourceTitleReport;
    titles.compile_target = labels.targetTitleReport;
    titles.compile_skill = labels.skillTitleReport;
  }
  return titles[type];
}

/**
 * Returns the sources answered in this group, or those of earlier requests if no source card has a
 * text answer yet. An answer that can't be parsed contributes nothing, but still prevents the
 * fallback.
 */
function selectedSources({ group, answers, earlier }: CardViewContext): string[] {
  const texts = group.cards
    .filter(({ cardType }) => cardType === 'compile_source')
    .map(({ id }) => answers[id]?.value)
    .filter((value) => typeof value === 'string');
  return texts.length > 0 ? texts.flatMap((text) => parseSourceUris(text) ?? []) : (earlier.sources ?? []);
}

/**
 * Returns the text with which a field starts. Kept answers are tested with `??`, so a field that
 * the user left empty stays empty, except for a target, which must be valid.
 */
function initialText(
  card: CompileCard,
  suggested: string | undefined,
  targets: readonly string[],
  { kept: keptAnswer, manual, outputType, scope }: CardViewContext,
): string | undefined {
  const { cardType, request, payload } = card;
  const kept = typeof keptAnswer?.value === 'string' ? keptAnswer.value : undefined;
  switch (cardType) {
    case 'compile_target':
      // A kept target that is no longer valid gives way to the first recommendation. The bot's own
      // initial value isn't read here.
      return validTarget(kept) ?? targets[0];
    // Without a kept answer or manual editing the field starts empty, and the suggestions are left
    // to the field itself.
    case 'compile_source':
      // Editing starts from the sources that the confirmation has shown.
      return withoutReadOnlyLines(kept ?? (manual ? botSources(card).join('\n') : ''));
    case 'compile_name': {
      // Only a wiki has a default name, and not while the user edits the suggestions. `||` lets it
      // replace an empty suggestion as well.
      const fallback = !manual && outputType === 'wiki' ? compileCardLabels().wikiTaskName : undefined;
      return kept ?? (suggested || fallback);
    }
    case 'compile_skill': {
      // The suggested skill is preselected only if it is among the options. Without a client there
      // are no candidates, so nothing is preselected.
      const candidates = request.kind === 'choice' && scope.client ? request.options : [];
      return kept ?? candidates.find(({ value }) => value === payload.suggested_value)?.value;
    }
    default:
      return kept ?? suggested;
  }
}
