import { isAbortError } from '@shared/thrown-values';
import { useSubmission } from '@ui-base/state/use-submission';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useTranslate } from '../../frame/text-contexts';
import { errorMessageOf, isNotifiedRequestError } from '../../model/compile-errors';
import type { CompilePickerProps } from './compile-picker-props';

/** Hands a selection to the host, after the host's check if it has one. Closing the picker aborts the check. */
export function useConfirmSelection({ mode, validateSelection, onConfirm }: CompilePickerProps) {
  const { t } = useTranslate();
  const { busy, failure, setFailure, run } = useSubmission();
  // A check wraps the failure that it translates.
  const causes = [failure?.cause, failure?.cause instanceof Error && failure.cause.cause];
  const isShown = failure && !causes.some((cause) => isNotifiedRequestError(cause) || isAbortError(cause));

  function confirm(items: CompilePickerNode[], unchanged: boolean | undefined): void {
    if (!validateSelection) {
      onConfirm(items, unchanged);
      return;
    }
    void run(async (signal) => {
      const resolved = await validateSelection(mode, items, { signal });
      if (!signal.aborted) await onConfirm(resolved, unchanged);
    });
  }

  return {
    confirm,
    isChecking: busy,
    error: isShown
      ? errorMessageOf(failure.cause) || t('compile_selection_check_failed', {}, '无法确认所选资源，请重试')
      : undefined,
    clearError: () => setFailure(undefined),
  };
}
