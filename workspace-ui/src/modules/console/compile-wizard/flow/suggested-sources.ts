import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import { distinct } from '@workspace-ui/compile/source-uris';
import { encodeListedUri, normalizeHalvetUri } from '@workspace-ui/compile/uri-rules';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { extractReferenceUris } from '../../texts/references-block';
import type { CompileCard } from '../compile-card';
import { textsOf } from './earlier-answers';

/** Returns the directories that the user pointed at. If the bot suggests sources too, only those that both name. */
export function suggestedCompileSources(
  card: CompileCard,
  userTurn: HalvetBotMessage | undefined,
  prompt = '',
): string[] {
  const attached = (userTurn?.parts ?? []).flatMap((part) =>
    part.type === 'context' && part.contextType === 'resource' ? [part.uri] : [],
  );
  const referenced = [...textsOf(userTurn), prompt].flatMap((text) => extractReferenceUris(text));
  const uris = normalizeAll([...attached, ...referenced].map(encodeListedUri)).filter(
    (uri) => !isSystemScopeUri(uri),
  );
  return Array.isArray(card.payload.suggested_values)
    ? uris.filter((uri) => botSources(card).includes(uri))
    : uris;
}

/** Returns the directories that the bot suggests. */
export function botSources({ payload }: CompileCard): string[] {
  return Array.isArray(payload.suggested_values) ? normalizeAll(payload.suggested_values) : [];
}

const normalizeAll = (texts: readonly string[]): string[] =>
  distinct(texts.flatMap((text) => normalizeHalvetUri(text) ?? []));
