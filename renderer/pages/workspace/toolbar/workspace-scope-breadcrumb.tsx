/*
 * Shows the scope as three searchable levels and passes each new choice up as a complete
 * selection. Labels come from the snapshot's selection, the lists of spaces and users from
 * currentScope. level joins the two with the search text, and the functions of scope-choices fill
 * in the rest of the scope. Only the search text is kept here; the labels change when a new
 * snapshot arrives.
 */
import { FolderIcon, LibraryIcon, PersonIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { ScopeSelection, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import {
  ScopeBreadcrumb,
  type ScopeLevelId,
} from '@workspace-ui/components/scope-switcher/breadcrumb/scope-breadcrumb';
import { useState } from 'react';
import { chooseLibrary, chooseSpace, chooseUser, currentScope, matchesKeyword } from './scope-choices';

interface WorkspaceScopeBreadcrumbProps {
  snapshot: WorkspaceSnapshot;
  language: InterfaceLanguage;
  onSelectScope(selection: ScopeSelection): void;
}

/** The library, space and user of an e-mail connection. */
export function WorkspaceScopeBreadcrumb({
  snapshot,
  language,
  onSelectScope,
}: WorkspaceScopeBreadcrumbProps) {
  const text = textIn(language);
  // One keyword per level, so a search among the spaces does not filter the libraries.
  const [keywords, setKeywords] = useState({ library: '', space: '', user: '' });
  // Falls back to the first library and space, so without a selection there are still lists to
  // choose from while the labels ask for a choice.
  const { library, space } = currentScope(snapshot);
  // The scope that the user chose may be gone. Then another one has to be chosen.
  const selection = snapshot.selection ?? {
    libraryId: '',
    libraryName: text('请选择库', 'Choose a library'),
    spaceId: '',
    spaceName: text('请选择空间', 'Choose a space'),
    userId: '',
    userName: text('请选择用户', 'Choose a user'),
  };

  // The id selects the fields to read: 'space' gives spaceName and spaceId. total counts the
  // choices before the search, so with five spaces of which two match, there are two options and a
  // total of 5.
  const level = (
    id: ScopeLevelId,
    choices: readonly { id: string; name: string }[] = [],
    choose: (id: string) => ScopeSelection | undefined,
  ) => ({
    label: selection[`${id}Name`],
    value: selection[`${id}Id`],
    options: choices
      .filter(({ name }) => matchesKeyword(name, keywords[id]))
      .map(({ id, name }) => ({ label: name, value: id })),
    total: choices.length,
    keyword: keywords[id],
    onKeywordChange: (keyword: string) => setKeywords((all) => ({ ...all, [id]: keyword })),
    onSelect(value: string) {
      // Picking the current entry sends nothing. The same holds when choose finds no library to
      // build a selection from.
      const chosen = value === selection[`${id}Id`] ? undefined : choose(value);
      if (chosen) onSelectScope(chosen);
    },
  });

  return (
    <ScopeBreadcrumb
      variant="pill"
      library={{
        ...level('library', snapshot.libraries, (id) =>
          chooseLibrary(snapshot, id, text('默认空间', 'Default Space')),
        ),
        title: text('全部库', 'All Libraries'),
        searchPlaceholder: text('搜索库', 'Search libraries'),
        emptyLabel: text('暂无库', 'No libraries'),
        icon: <LibraryIcon size={14} />,
      }}
      space={{
        ...level('space', library?.spaces, (id) => chooseSpace(snapshot, id)),
        title: text('空间', 'Space'),
        searchPlaceholder: text('搜索空间', 'Search spaces'),
        emptyLabel: text('暂无空间', 'No spaces'),
        icon: <FolderIcon size={14} />,
      }}
      user={{
        ...level('user', space?.users, (id) => chooseUser(snapshot, id)),
        title: text('用户', 'User'),
        searchPlaceholder: text('搜索用户', 'Search users'),
        emptyLabel: text('暂无用户', 'No users'),
        icon: <PersonIcon size={14} />,
      }}
    />
  );
}
