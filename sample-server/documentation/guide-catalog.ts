/*
 * Builds the guide catalog of one language by giving the client's own `assembleCatalog` a reader
 * for its guide files, then returns a copy with an altered `mcp` item.
 */
import { readFileSync } from 'node:fs';
import { assembleCatalog } from '@workspace-ui/components/agent-connect/guides/assemble-catalog';
import {
  type GuideSettings,
  guideAddresses,
} from '@workspace-ui/components/agent-connect/guides/guide-addresses';
import type { GuideLanguage } from '@workspace-ui/components/agent-connect/guides/guide-language';

/**
 * Relative to this module, not to the working directory. Without the final slash, paths would
 * resolve beside `guides` instead of inside it.
 */
const GUIDES = new URL('../../workspace-ui/src/components/agent-connect/guides/', import.meta.url);

const CHANGED_WORD = { en: ['any', 'every'], zh: ['任意', '任何'] } as const;

/** The client's built-in catalog with one word of the MCP description changed, so that tests can tell them apart. */
export function guideCatalog(language: GuideLanguage, product: GuideSettings) {
  const readFile = (path: string) => readFileSync(new URL(path, GUIDES), 'utf8');
  const catalog = assembleCatalog(language, guideAddresses(product), readFile);
  const [word, replacement] = CHANGED_WORD[language];
  // `replace` changes only the first occurrence, and nothing if the word is absent.
  const custom = catalog.custom.map((item) =>
    item.id === 'mcp' ? { ...item, description: item.description.replace(word, replacement) } : item,
  );
  return { ...catalog, custom };
}
