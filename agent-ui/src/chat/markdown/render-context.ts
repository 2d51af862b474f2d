import { createContext, useContext } from 'react';
import { defaultMarkdownCopy, type MarkdownCopy } from './markdown-copy';
import type { MarkdownSlots } from './slot-types';

export interface MarkdownRenderContextValue {
  mode: 'light' | 'dark';
  translate: MarkdownCopy;
  /** The block name that every class of the renderer starts with. */
  prefix: string;
}

export const MarkdownRenderContext = createContext<MarkdownRenderContextValue>({
  mode: 'light',
  translate: defaultMarkdownCopy,
  prefix: 'drux-agentic-markdown',
});

export const MarkdownSlotsContext = createContext<MarkdownSlots>({});

export function useMarkdownRenderContext(): MarkdownRenderContextValue {
  return useContext(MarkdownRenderContext);
}
