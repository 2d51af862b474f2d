import type { PlainObject } from '@ui-base/records/plain-object';
import type { InteractionFields } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import type {
  InteractionAnswer,
  InteractionRequest,
} from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { ReactNode } from 'react';

/** A card as the bot sent it. */
export interface WireCard {
  id: string;
  cardType: string;
  title: string;
  payload: PlainObject;
}

/** How a host replaces or extends the handling of a card. */
export interface HostCardOptions {
  createRequest?(card: WireCard): InteractionRequest | undefined;
  serialize?(answer: InteractionAnswer, card: WireCard): unknown;
  summarize?(value: unknown, card: WireCard): string;
  fields?: InteractionFields;
}

export interface HitlOptions {
  /** By card type. */
  cards?: Readonly<Record<string, HostCardOptions>>;
  /** Asked before `cards`. */
  configureCard?(card: WireCard): HostCardOptions | undefined;
  renderSourceTag?(uriButton: ReactNode, remove?: { label: string; onRemove(): void }): ReactNode;
}

export interface CompileCard extends WireCard {
  request: InteractionRequest;
  options?: HostCardOptions;
}

/** The cards of one `request_user_input` call, in the order in which the bot sent them. */
export interface CompileCardGroup {
  /** The id of the tool call. */
  id: string;
  cards: readonly CompileCard[];
}

/** By card id. */
export type CardAnswers = Readonly<Record<string, InteractionAnswer>>;

const BUILT_IN_TYPES = [
  'compile_output_type',
  'compile_source',
  'compile_target',
  'compile_name',
  'compile_skill',
  'compile_instruction',
  'compile_schedule',
] as const;

export type BuiltInCardType = (typeof BUILT_IN_TYPES)[number];

export const isBuiltInCardType = (type: string): type is BuiltInCardType =>
  BUILT_IN_TYPES.includes(type as BuiltInCardType);

/** Returns the card's type, unless it is unknown or the host builds the card's request. */
export const builtInType = ({ cardType, options }: CompileCard): BuiltInCardType | undefined =>
  isBuiltInCardType(cardType) && !options?.createRequest ? cardType : undefined;

export const findCard = (group: CompileCardGroup, type: BuiltInCardType): CompileCard | undefined =>
  group.cards.find(({ cardType }) => cardType === type);

/** Returns the text that the group's card of this type was answered with. */
export function answeredText(
  group: CompileCardGroup,
  answers: CardAnswers,
  type: BuiltInCardType,
): string | undefined {
  const card = findCard(group, type);
  const value = card && answers[card.id]?.value;
  return typeof value === 'string' ? value : undefined;
}
