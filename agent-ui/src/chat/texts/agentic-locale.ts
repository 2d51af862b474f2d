/*
 * Shares the locale, its messages and a translator with components through a React context. The
 * default value is the `zh-CN` locale with a translator built from `agenticMessages`.
 */
import { createContext, useContext, useMemo } from 'react';
import { agenticMessages } from './agentic-messages';
import { type AgenticTranslator, createAgenticTranslator, type MessageCatalog } from './agentic-translator';

export interface AgenticLocale {
  locale: string;
  messages: MessageCatalog;
  t: AgenticTranslator;
}

const AgenticLocaleContext = createContext<AgenticLocale>({
  locale: 'zh-CN',
  messages: agenticMessages,
  t: createAgenticTranslator(agenticMessages),
});

export function useAgenticLocale(): AgenticLocale {
  return useContext(AgenticLocaleContext);
}

/** Returns a stable translator whose keys are relative to `namespace`. */
export function useAgenticTranslation(namespace?: string): AgenticTranslator {
  const { t } = useAgenticLocale();
  // With the namespace `longTextTag`, the key `download` is looked up as `longTextTag.download`.
  // An empty namespace returns `t` itself.
  return useMemo(
    () => (namespace ? (key, variables) => t(`${namespace}.${key}`, variables) : t),
    [t, namespace],
  );
}
