import { createContext } from 'react';

/** The context that an open menu provides to its items. */
export const DropdownContext = createContext<{ close(): void } | undefined>(undefined);
