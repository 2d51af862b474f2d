import { createContext } from 'react';

/** Shared by the code blocks of one set of instructions, of which at most one reveals the key. */
export interface CodeBlockGroup {
  visibleBlockId: string | null;
  onReveal(blockId: string | null): void;
  onCopy?(text: string): void;
}

export const CodeBlockContext = createContext<CodeBlockGroup>({ visibleBlockId: null, onReveal() {} });
