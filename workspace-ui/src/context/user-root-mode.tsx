import { createContext, type ReactNode, useContext } from 'react';

/** Whether the tree shows the directories of all users or only the current one's. */
export type UserRootMode = 'all' | 'current';

const UserRootModeContext = createContext<UserRootMode>('all');

export function UserRootModeProvider({ mode, children }: { mode?: UserRootMode; children: ReactNode }) {
  const enclosing = useContext(UserRootModeContext);
  return <UserRootModeContext value={mode ?? enclosing}>{children}</UserRootModeContext>;
}

export const useUserRootMode = (): UserRootMode => useContext(UserRootModeContext);
