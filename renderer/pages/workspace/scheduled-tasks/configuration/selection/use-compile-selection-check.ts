import { hashKey } from '@tanstack/react-query';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useCompilationSource } from '../../frame/compilation-source-context';
import { useTranslate } from '../../frame/text-contexts';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { CompileQueryKeys } from '../../queries/query-keys';
import { useLifetime } from '../access/use-lifetime';
import type { CompilePickerMode } from './compile-picker-node';
import { resolveCompileSelection } from './resolve-compile-selection';
import { withSelectionErrorText } from './selection-errors';

/** Resolves with the checked items, or rejects with an abort or with a message for the user. */
export type ValidateSelection = (
  mode: CompilePickerMode,
  items: readonly CompilePickerNode[],
  options: { signal: AbortSignal },
) => Promise<CompilePickerNode[]>;

/** Returns a selection check that aborts when the scope or the configuration changes to another one. */
export function useCompileSelectionCheck(scope: TaskManagementScope, identity: string): ValidateSelection {
  const { source } = useCompilationSource();
  const { t } = useTranslate();
  const lifetime = useLifetime(hashKey([CompileQueryKeys.directories(scope), identity]));

  return async (mode, items, options) => {
    const signal = AbortSignal.any([lifetime(), options.signal]);
    const resolved = await resolveCompileSelection(mode, items, source.fileInfo, signal).catch(
      (error: unknown) => {
        throw withSelectionErrorText(error, t);
      },
    );
    if (signal.aborted) throw new DOMException('Compile selection changed', 'AbortError');
    return resolved;
  };
}
