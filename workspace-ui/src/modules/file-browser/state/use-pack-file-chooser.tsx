/*
 * Asks the user for a pack file in a dialog and hands it to the caller as a promise. The right to
 * write is checked before the dialog appears and again after a file was chosen, as it may be lost
 * in between. One abort controller stands for the running question: closing the dialog, a newer
 * question, the caller's signal or unmounting ends it, and the caller then gets undefined instead
 * of a file.
 */
import { ROOT_URI, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { joinSignals } from '@workspace-ui/client/request-options';
import { isPackableUri } from '@workspace-ui/server/path-rules';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { FileBrowserWorkflowDialog } from '../actions/file-browser-workflow-dialog';
import type { ResourcePermissions } from '../permissions/resource-permissions';
import type { BrowserTexts } from '../texts/browser-labels';

interface PackQuestion {
  id: number;
  uri: string;
  /** A file was chosen, and the right to write is being checked again. */
  confirming: boolean;
  choose(file: File): void;
}

/** Lets a host ask the user for a pack to import into a directory. It checks the right to write, but doesn't import. */
export function usePackFileChooser(
  checkWrite: ResourcePermissions['checkWrite'],
  text: BrowserTexts,
  triggerRef: RefObject<HTMLElement | null>,
) {
  const [question, setQuestion] = useState<PackQuestion>();
  const running = useRef<AbortController>(undefined);
  const lastId = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another check belongs to another scope
  useEffect(() => () => running.current?.abort(), [checkWrite]);

  async function ask(id: number, uri: string, signal: AbortSignal): Promise<File> {
    // Throws both for a missing right and for a question that has ended, so neither the dialog nor
    // a file can follow.
    const requireWrite = async () => {
      if (!(await checkWrite(uri, signal))) throw new Error(text.workflow.importWriteRequired);
      signal.throwIfAborted();
    };
    await requireWrite();
    // Stays pending until the dialog calls `choose`. If the user closes the dialog it never
    // settles, and the race in choosePackFile ends the wait.
    const file = await new Promise<File>((choose) => setQuestion({ id, uri, confirming: false, choose }));
    setQuestion((shown) => shown && { ...shown, confirming: true });
    await requireWrite();
    return file;
  }

  const choosePackFile = useStableCallback(async (directoryUri: string, callerSignal?: AbortSignal) => {
    callerSignal?.throwIfAborted();
    const uri = /^halvet:\/{2,}$/.test(directoryUri) ? ROOT_URI : trimResourceUri(directoryUri);
    if (uri !== ROOT_URI && !isPackableUri(uri))
      throw new Error('KXPack import requires a supported resource directory.');
    running.current?.abort();
    const controller = new AbortController();
    running.current = controller;
    const id = ++lastId.current;
    const signal = joinSignals(controller.signal, callerSignal);
    // Resolves rather than rejects, because giving up is an ordinary answer and not an error.
    const givenUp = new Promise<undefined>((resolve) =>
      signal.addEventListener('abort', () => resolve(undefined)),
    );
    try {
      return await Promise.race([givenUp, ask(id, uri, signal)]);
    } finally {
      // Also runs after success or failure, and stops a write check that still listens to the
      // signal.
      controller.abort();
      // A newer question may already be shown, so only the question with this call's id is
      // removed.
      setQuestion((shown) => (shown?.id === id ? undefined : shown));
    }
  });

  const dialog = question && (
    <FileBrowserWorkflowDialog
      key={question.id}
      kind="importPack"
      uri={question.uri}
      text={text}
      triggerRef={triggerRef}
      canWrite
      packConfirmationPending={question.confirming}
      onSelectPackFile={question.choose}
      onClose={() => running.current?.abort()}
    />
  );
  return { choosePackFile, dialog };
}
