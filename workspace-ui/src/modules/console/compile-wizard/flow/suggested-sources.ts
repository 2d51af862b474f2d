import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import { normalizeHalvetUri } from '@workspace-ui/components/context-picker/compile/compile-uri-rules';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { distinct } from '../checks/source-uris';
import type { CompileCard } from '../compile-card';
import { textsOf } from './earlier-answers';

const REFERENCE_BLOCK = /^请按“用户问题”处理本轮请求。.*\n\n### 引用资料\n([\s\S]*?)\n\n### 用户问题\n/;
const DIRECTORY_LINE = /^- 目录：(?<fence>`+) (?<uri>halvet:\/\/.*) \k<fence>$/;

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

function extractReferenceUris(text: string): string[] {
  const lines = REFERENCE_BLOCK.exec(text)?.[1]?.split('\n') ?? [];
  return lines.flatMap((line) => DIRECTORY_LINE.exec(line)?.groups?.uri ?? []);
}

const normalizeAll = (texts: readonly string[]): string[] =>
  distinct(texts.flatMap((text) => normalizeHalvetUri(text) ?? []));
