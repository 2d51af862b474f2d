import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { escapePercentSigns } from '@ui-base/resource-uri/halvet-uri';
import { isNameTakenError } from '@workspace-ui/client/kx-client-error';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { createDirectory, statCanonicalResource } from '@workspace-ui/server/files';
import { useState } from 'react';
import { messageOf } from '../flow/message-of';
import type { CreateDraft } from './directory-tree-props';

/**
 * Holds the name of a new directory while it is typed, and creates the directory on the server. One that exists
 * already is as good as created.
 */
export function useChildDirectoryDraft(
  language: InterfaceLanguage,
  onCreated: (parentUri: string, uri: string) => void,
) {
  const text = textIn(language);
  const client = useClientOrDefault();
  const [draft, setDraft] = useState<CreateDraft>();

  const isDirectory = (uri: string): Promise<boolean> =>
    statCanonicalResource(client, escapePercentSigns(uri)).then(
      ({ isDir }) => isDir,
      () => false,
    );

  async function confirm(): Promise<void> {
    if (!draft) return;
    const { parentUri, value } = draft;
    const refuse = (errorMessage: string) => setDraft({ parentUri, value, errorMessage });
    const name = value.trim();
    if (['', '.', '..'].includes(name) || /[/\\]/.test(name)) {
      return refuse(text('目录名不能包含斜杠或为空', 'Directory name cannot be empty or contain slashes'));
    }
    const uri = `${parentUri}/${name}`;
    setDraft({ parentUri, value, isLoading: true });
    try {
      await createDirectory(client, escapePercentSigns(uri));
    } catch (error) {
      const exists = isNameTakenError(error) && (await isDirectory(uri));
      if (!exists) {
        const failed = text('创建目录失败', 'Failed to create directory');
        return refuse(writeFailureText(error, messageOf(error), failed));
      }
    }
    onCreated(parentUri, uri);
    setDraft(undefined);
  }

  return {
    draft,
    start: (parentUri: string) => setDraft({ parentUri, value: '' }),
    change: (value: string) => setDraft(draft && { parentUri: draft.parentUri, value }),
    cancel: () => setDraft(undefined),
    confirm,
  };
}
