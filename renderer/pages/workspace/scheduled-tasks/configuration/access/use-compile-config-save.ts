import {
  hashKey,
  type InfiniteData,
  notifyManager,
  type QueryClient,
  useIsMutating,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { sameConfiguration } from '@workspace-ui/compile/same-configuration';
import type { CompileConfigRecord, CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { useTranslate } from '../../frame/text-contexts';
import type { CompileConfigPage } from '../../model/compile-data-source';
import { CompileResponseError, errorMessageOf } from '../../model/compile-errors';
import { editableRevisionOf } from '../../model/current-configuration';
import type { TaskManagementScope } from '../../model/task-management-scope';
import type { Translate } from '../../model/translate';
import { CompileQueryKeys } from '../../queries/query-keys';
import { compileConfigQueries } from './compile-config-queries';
import { CompileConfigurationSaveError, useCompileConfigApi } from './use-compile-config-api';
import { useLifetime } from './use-lifetime';

interface CompileConfigSaveModel {
  /** The last configuration that was read. It stays when a refresh fails. */
  config: CompileConfigRecord | undefined;
  revision: string;
  isLoading: boolean;
  error: Error | undefined;
  isSaving: boolean;
  isDisabled: boolean;
  retry(): void;
  /** Rejects with a message for the user. */
  save(input: CompileConfigUpdateInput): Promise<CompileConfigRecord>;
}

interface SaveOptions {
  scope: TaskManagementScope;
  compileName: string;
  canMutate: boolean;
  isCurrentWritable?(): boolean;
  enabled?: boolean;
}

export const configurationChangedText = (t: Translate): string =>
  t('compile_configuration_changed', {}, '配置或当前作用域已变化，请重新打开后再试');

/** Loads one configuration, and saves over it only while it is still the one that the user saw. */
export function useCompileConfigSave(options: SaveOptions): CompileConfigSaveModel {
  const { scope, compileName, canMutate, isCurrentWritable, enabled = true } = options;
  const { t } = useTranslate();
  const api = useCompileConfigApi();
  const queries = useQueryClient();
  const configKey = CompileQueryKeys.config(scope, compileName);
  const mutationKey = CompileQueryKeys.saveConfig(scope, compileName);
  const isEnabled = enabled && compileName !== '';

  const read = useQuery({
    ...compileConfigQueries(api).config(scope, compileName),
    enabled: isEnabled,
    select({ config }) {
      if (config.compileName === compileName) return config;
      throw new CompileResponseError('Compile configuration does not match the requested CompileName');
    },
  });
  const config = isEnabled && read.data?.compileName === compileName ? read.data : undefined;
  const revision = `${hashKey(configKey)}:${editableRevisionOf(config)}`;
  const lifetime = useLifetime(revision);
  const isWritable = useStableCallback(() => canMutate && isCurrentWritable?.() !== false);
  const isSaving = useIsMutating({ mutationKey }) > 0;
  const mutation = useMutation({
    mutationKey,
    mutationFn: (write: () => Promise<CompileConfigRecord>) => write(),
    retry: false,
  });

  function assertMayWrite(): void {
    if (lifetime().aborted || !isEnabled) throw new Error(configurationChangedText(t));
    if (!isWritable()) throw new Error(t('compile_configuration_read_only', {}, '当前无法修改编译配置'));
  }

  async function write(input: CompileConfigUpdateInput): Promise<CompileConfigRecord> {
    await queries.cancelQueries({ queryKey: configKey });
    assertMayWrite();
    const owner = scope.taskOwnerUserId ?? (config?.ownerUserId?.trim() || undefined);
    const saved = await api.updateCompileConfig(scope, input, owner).catch((cause: unknown) => {
      throw new Error(configurationSaveErrorText(cause, t), { cause });
    });
    storeSavedConfig(queries, scope, compileName, saved);
    return saved;
  }

  async function save(input: CompileConfigUpdateInput): Promise<CompileConfigRecord> {
    assertMayWrite();
    if (!config || input.compileName !== compileName) throw new Error(configurationChangedText(t));
    if (queries.isMutating({ mutationKey }) > 0) {
      throw new Error(t('compile_configuration_saving', {}, '配置正在保存，请稍候'));
    }
    if (sameConfiguration(config, input)) return config;
    const copy = structuredClone(input);
    // The cache notifies its observers in a later task. Until then the form is still disabled, and can't take the focus.
    const notified = () => new Promise<void>((resolve) => notifyManager.schedule(resolve));
    return mutation.mutateAsync(() => write(copy)).finally(notified);
  }

  return {
    config,
    revision,
    isLoading: isEnabled && read.isPending,
    error: (isEnabled && read.error) || undefined,
    isSaving,
    isDisabled: !canMutate || isSaving || !config,
    retry() {
      if (isEnabled && !lifetime().aborted) void read.refetch();
    },
    save,
  };
}

function configurationSaveErrorText(error: unknown, t: Translate): string {
  const message = error instanceof CompileConfigurationSaveError && errorMessageOf(error.cause);
  return message || t('compile_configuration_save_unconfirmed', {}, '保存结果未确认，请刷新查看');
}

function storeSavedConfig(
  queries: QueryClient,
  scope: TaskManagementScope,
  compileName: string,
  config: CompileConfigRecord,
): void {
  const keys = [
    CompileQueryKeys.configDetails(scope, compileName),
    CompileQueryKeys.configRuns(scope, compileName),
  ];
  for (const queryKey of keys) {
    queries.setQueriesData<CompileConfigPage | InfiniteData<CompileConfigPage>>({ queryKey }, (cached) => {
      if (!cached) return cached;
      if ('pages' in cached) return { ...cached, pages: cached.pages.map((page) => ({ ...page, config })) };
      return { ...cached, config };
    });
  }
  void queries.invalidateQueries({ queryKey: CompileQueryKeys.configs(scope) });
}
