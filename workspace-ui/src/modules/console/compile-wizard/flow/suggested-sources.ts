import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import { distinct } from '@workspace-ui/compile/source-uris';
import { normalizeHalvetUri } from '@workspace-ui/compile/uri-rules';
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
  const uris = normalizeAll([...attached, ...referenced]).filter((uri) => !isSystemScopeUri(uri));
  const { suggested_values: suggested } = card.payload;
  return Array.isArray(suggested) ? uris.filter((uri) => normalizeAll(suggested).includes(uri)) : uris;
}

const normalizeAll = (texts: readonly string[]): string[] =>
  distinct(texts.flatMap((text) => normalizeHalvetUri(text) ?? []));
