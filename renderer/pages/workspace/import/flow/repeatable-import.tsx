import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useMounted } from '@ui-base/state/use-mounted';
import { useObservable } from '@ui-base/state/use-observable';
import { Button } from 'antd';
import { type ReactNode, useEffect, useState } from 'react';
import type { ImportRun } from './import-run';
import { ImportRunView } from './import-run-view';
import { itemsToRepeat, type KeptImport, type KeptImports } from './kept-imports';

export interface RepeatableForm<Values> {
  /** The import that the form has started, or that an earlier dialog has left with failed items. */
  attempt?: KeptImport<Values>;
  /** Keeps an import that was started in place of `attempt`. */
  keep(started: KeptImport<Values>): void;
  /** Closes the dialog. */
  closeButton: ReactNode;
}

interface RepeatableImportProps<Values> {
  imports: KeptImports<Values>;
  /** Names the connection and scope. */
  importKey: string;
  /** Shows an import in place of the form from its start on. */
  showsProgress?: boolean;
  language: InterfaceLanguage;
  onClose(): void;
  children(form: RepeatableForm<Values>): ReactNode;
}

const CLOSE_DELAY_MS = 600;

/**
 * The form of an import that outlives its dialog. When the dialog is opened again, it shows the import under way,
 * or offers what has failed.
 */
export function RepeatableImport<Values>({
  imports,
  importKey,
  showsProgress = false,
  language,
  onClose,
  children,
}: RepeatableImportProps<Values>) {
  const { closeFailure } = useNotices();
  const isMounted = useMounted();
  const [attempt, setAttempt] = useState(() => imports.latest(importKey));
  const [shown, setShown] = useState(() => (attempt && imports.isUnderWay(attempt) ? attempt : undefined));

  useEffect(() => {
    if (!shown) return;
    let isCurrent = true;
    void shown.run[imports.end].then(() => {
      if (!isCurrent || !isMounted.current) return;
      if (itemsToRepeat(shown.run).length === 0) setTimeout(onClose, CLOSE_DELAY_MS);
      else setShown(undefined);
    });
    return () => {
      isCurrent = false;
    };
  }, [shown, imports, isMounted, onClose]);

  if (shown) {
    const startAnother = () => {
      setAttempt(undefined);
      setShown(undefined);
    };
    return (
      <ImportRunView run={shown.run} language={language} onClose={onClose} onStartAnother={startAnother} />
    );
  }

  const discard = () => {
    if (attempt) {
      imports.forget(importKey, attempt);
      closeFailure(attempt.run.id);
    }
    onClose();
  };
  return children({
    attempt,
    keep(started) {
      imports.keep(importKey, started, attempt);
      setAttempt(started);
      if (showsProgress) setShown(started);
    },
    closeButton: attempt ? (
      <CloseButton run={attempt.run} language={language} onClose={onClose} onDiscard={discard} />
    ) : (
      <Button type="text" onClick={onClose}>
        {textIn(language)('取消', 'Cancel')}
      </Button>
    ),
  });
}

interface CloseButtonProps {
  run: ImportRun;
  language: InterfaceLanguage;
  onClose(): void;
  onDiscard(): void;
}

/** Leaves an import under way alone, and gives up what has failed. */
function CloseButton({ run, language, onClose, onDiscard }: CloseButtonProps) {
  const text = textIn(language);
  const { isEnded } = useObservable(run);
  const discardLabel =
    itemsToRepeat(run).length > 0 ? text('放弃这些项目', 'Discard These') : text('取消', 'Cancel');
  return (
    <Button type="text" onClick={isEnded ? onDiscard : onClose}>
      {isEnded ? discardLabel : text('关闭', 'Close')}
    </Button>
  );
}
