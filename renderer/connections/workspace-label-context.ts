import { createContext, useContext } from 'react';

/** Names where memories and sessions of this application and its agents go: the server or space, and the user. */
export const WorkspaceLabelContext = createContext('');

export const useWorkspaceLabel = (): string => useContext(WorkspaceLabelContext);
