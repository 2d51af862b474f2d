import { createContext } from 'react';

/** What an open menu gives to its items. */
export const DropdownContext = createContext<{ close(): void } | undefined>(undefined);
