import type { MemberLibrary, MemberSpace, ScopeSelection, WorkspaceSnapshot } from '@shared/connections';

interface Named {
  id: string;
  name: string;
}

const DEFAULT_USER: Named = { id: 'default', name: 'default' };

/** Returns the selected library and space, or else the first ones. */
export function currentScope({ libraries, selection }: WorkspaceSnapshot): {
  library?: MemberLibrary;
  space?: MemberSpace;
} {
  const library = libraries.find(({ id }) => id === selection?.libraryId) ?? libraries[0];
  return {
    library,
    space: library?.spaces.find(({ id }) => id === selection?.spaceId) ?? library?.spaces[0],
  };
}

export function chooseLibrary(
  { libraries }: WorkspaceSnapshot,
  libraryId: string,
  defaultSpaceName: string,
): ScopeSelection | undefined {
  const library = libraries.find(({ id }) => id === libraryId);
  const space = library?.spaces[0] ?? { id: 'default', name: defaultSpaceName, users: [] };
  return library && selectionOf(library, space, space.users[0]);
}

export function chooseSpace(snapshot: WorkspaceSnapshot, spaceId: string): ScopeSelection | undefined {
  const { library } = currentScope(snapshot);
  const space = library?.spaces.find(({ id }) => id === spaceId) ?? { id: spaceId, name: spaceId, users: [] };
  return library && selectionOf(library, space, space.users[0]);
}

export function chooseUser(snapshot: WorkspaceSnapshot, userId: string): ScopeSelection | undefined {
  const { library, space } = currentScope(snapshot);
  const user = space?.users.find(({ id }) => id === userId) ?? { id: userId, name: userId };
  return library && space && selectionOf(library, space, user);
}

export const matchesKeyword = (text: string, keyword: string): boolean =>
  text.toLowerCase().includes(keyword.trim().toLowerCase());

function selectionOf(library: Named, space: Named, user = DEFAULT_USER): ScopeSelection {
  return {
    libraryId: library.id,
    libraryName: library.name,
    spaceId: space.id,
    spaceName: space.name,
    userId: user.id,
    userName: user.name,
  };
}
