import { formatCount } from '@renderer/pages/activity/lanes/format-count';
import type { SessionTurn } from '@shared/sessions';
import type { PluginMechanism } from './agent-hooks';

/** The texts that describe a turn's recall. */
export interface TurnRecall {
  isRecalled: boolean;
  /** Shown below the prompt. */
  hint: string;
  /** Describes what was injected into the prompt. */
  injected: string;
  /** The label of the arrow back from the memory. */
  returned: string;
  /** The title of the memory card. */
  title: string;
  /** Shown when no memories were recalled. */
  note: string;
}

const SNIPPET_CHARS = 260;

export function describeRecall(
  { injectedChars, injectedFullText, recalledItems }: SessionTurn,
  { hooks: { recallHook }, prefix }: PluginMechanism,
): TurnRecall {
  const count = recalledItems.length;
  const chars = `${formatCount(injectedChars)} 字`;
  const nothing = '本轮会话未记录 Quorindale 召回条目。';
  if (count === 0 && injectedChars <= 0) {
    return {
      isRecalled: false,
      hint: `本轮未触发 ${recallHook} ${prefix} 检索`,
      injected: '',
      returned: '',
      title: '检索返回内容（命中 0 条）',
      note: nothing,
    };
  }
  const recalled = { isRecalled: true, hint: `${recallHook} ${prefix} 已检索并返回上下文` };
  if (count === 0) {
    return {
      ...recalled,
      injected: `${chars}上下文`,
      returned: `← 已注入上下文（${chars}）`,
      title: `已注入上下文（${chars}）`,
      note: snippetOf(injectedFullText) || nothing,
    };
  }
  return {
    ...recalled,
    injected: `${count} 条记忆（${chars}）`,
    returned: `← 返回并注入 ${count} 条（${chars}）`,
    title: `检索返回内容（命中 ${count} 条）`,
    note: '',
  };
}

const snippetOf = (text: string): string =>
  text
    .replace(/<[^<>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, SNIPPET_CHARS);
