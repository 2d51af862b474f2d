/*
 * Turns a workspace snapshot and an ID picked in a menu into a complete scope selection.
 * currentScope resolves the library and space that chooseSpace and chooseUser build on, while
 * chooseLibrary starts from the picked library alone. Nothing is changed here; the caller sends
 * the result.
 */
import {
  type MemberLibrary,
  type MemberSpace,
  type ScopeSelection,
  scopeSelectionOf,
  type WorkspaceSnapshot,
} from '@shared/connections';

/**
 * Completes a selection whose space lists no users.
 */
const DEFAULT_USER = { id: 'default', name: 'default' };

/** Returns the selected library and space, or else the first ones. */
export function currentScope({ libraries, selection }: WorkspaceSnapshot): {
  library?: MemberLibrary;
  space?: MemberSpace;
} {
  // An ID that is no longer listed counts like no selection. With no libraries, both results are
  // undefined.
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
  // An unknown library gives undefined, even though a default space has been prepared by then.
  const library = libraries.find(({ id }) => id === libraryId);
  const space = library?.spaces[0] ?? { id: 'default', name: defaultSpaceName, users: [] };
  return library && scopeSelectionOf(library, space, space.users[0] ?? DEFAULT_USER);
}

export function chooseSpace(snapshot: WorkspaceSnapshot, spaceId: string): ScopeSelection | undefined {
  const { library } = currentScope(snapshot);
  // An unlisted ID also serves as the name: 'x' gives the space 'x' with the default user.
  const space = library?.spaces.find(({ id }) => id === spaceId) ?? { id: spaceId, name: spaceId, users: [] };
  return library && scopeSelectionOf(library, space, space.users[0] ?? DEFAULT_USER);
}

export function chooseUser(snapshot: WorkspaceSnapshot, userId: string): ScopeSelection | undefined {
  const { library, space } = currentScope(snapshot);
  const user = space?.users.find(({ id }) => id === userId) ?? { id: userId, name: userId };
  return library && space && scopeSelectionOf(library, space, user);
}

/**
 * A keyword of blanks trims to nothing and so matches every text.
 */
export const matchesKeyword = (text: string, keyword: string): boolean =>
  text.toLowerCase().includes(keyword.trim().toLowerCase());
