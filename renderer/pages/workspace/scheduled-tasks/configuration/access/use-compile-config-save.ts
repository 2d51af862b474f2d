/*
 * Reads one configuration through the query cache and writes edits back through a mutation that is
 * keyed by scope and name. A save first checks that the form is still current and writable and
 * that no other save is running. It then stops cached reads, lets `saveChanges` compare the
 * loaded, wanted and freshly read versions, and puts the result into the cached pages. The
 * mutation key is what lets other users of this hook see a save in progress, and the lifetime
 * signal is what turns away callbacks from an earlier configuration.
 */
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
import { saveChanges } from '@workspace-ui/compile/save-changes';
import type { CompileConfigRecord, CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { useTranslate } from '../../frame/text-contexts';
import type { CompileConfigPage } from '../../model/compile-data-source';
import { CompileResponseError, errorMessageOf } from '../../model/compile-errors';
import type { TaskManagementScope } from '../../model/task-management-scope';
import type { Translate } from '../../model/translate';
import { CompileQueryKeys } from '../../queries/query-keys';
import { compileConfigQueries } from './compile-config-queries';
import { CompileConfigurationSaveError, useCompileConfigApi } from './use-compile-config-api';
import { useLifetime } from './use-lifetime';

interface CompileConfigSaveModel {
  /** The last configuration that was read. It stays when a refresh fails. */
  config: CompileConfigRecord | undefined;
  /** Identifies the configuration, whatever is stored in it. */
  identity: string;
  isLoading: boolean;
  error: Error | undefined;
  isSaving: boolean;
  isDisabled: boolean;
  retry(): void;
  /** Saves the fields in which `input` differs from `loaded`. Rejects with a message for the user. */
  save(loaded: CompileConfigRecord, input: CompileConfigUpdateInput): Promise<CompileConfigRecord>;
}

interface SaveOptions {
  scope: TaskManagementScope;
  compileName: string;
  canMutate: boolean;
  /**
   * Only an explicit false blocks a write; if this is absent, `canMutate` decides alone.
   */
  isCurrentWritable?(): boolean;
  enabled?: boolean;
}

const configurationChangedText = (t: Translate): string =>
  t('compile_configuration_changed', {}, '配置或当前作用域已变化，请重新打开后再试');

/** Loads one configuration, and saves changes to it without undoing those of other people. */
export function useCompileConfigSave(options: SaveOptions): CompileConfigSaveModel {
  const { scope, compileName, canMutate, isCurrentWritable, enabled = true } = options;
  const { t } = useTranslate();
  const api = useCompileConfigApi();
  const queries = useQueryClient();
  const configKey = CompileQueryKeys.config(scope, compileName);
  const mutationKey = CompileQueryKeys.saveConfig(scope, compileName);
  const isEnabled = enabled && compileName !== '';

  // If the response is for another name, `select` throws, and that becomes the query's error.
  const read = useQuery({
    ...compileConfigQueries(api).config(scope, compileName),
    enabled: isEnabled,
    select: (page) => requestedConfig(page, compileName),
  });
  // A disabled query can still return cached data, so `isEnabled` is checked here as well.
  const config = isEnabled && read.data?.compileName === compileName ? read.data : undefined;
  const identity = hashKey(configKey);
  const lifetime = useLifetime(identity);
  const isWritable = useStableCallback(() => canMutate && isCurrentWritable?.() !== false);
  // Counts matching mutations in the whole query client, so a save started by another component
  // with the same key disables this form too.
  const isSaving = useIsMutating({ mutationKey }) > 0;
  // The variable of the mutation is the write itself, so each call brings its own `loaded` and
  // input.
  const mutation = useMutation({
    mutationKey,
    mutationFn: (write: () => Promise<CompileConfigRecord>) => write(),
    retry: false,
  });

  function assertWritable(): void {
    if (!isWritable()) throw new Error(t('compile_configuration_read_only', {}, '当前无法修改编译配置'));
  }

  // Goes to the API directly, because the comparison needs what the server holds now and not a
  // cached copy.
  async function readStored(): Promise<CompileConfigRecord> {
    try {
      return requestedConfig(await api.getCompileConfigDetail(scope, compileName), compileName);
    } catch (cause) {
      const message = errorMessageOf(cause) || t('compile_configuration_load_failed', {}, '编译配置加载失败');
      throw new Error(message, { cause });
    }
  }

  /** Carries the save out even if the user has left the form by then. */
  async function write(loaded: CompileConfigRecord, wanted: CompileConfigUpdateInput) {
    // A read that began before the write could otherwise finish after it and put the old
    // configuration back into the cache.
    await queries.cancelQueries({ queryKey: configKey });
    const { ok, config: latest } = await saveChanges({
      loaded,
      wanted,
      read: readStored,
      // Asked again here, because the right to write may have gone while the stored version was
      // being read.
      write(input, stored) {
        assertWritable();
        // An owner in the scope wins. Otherwise the stored owner is trimmed, and a blank one such
        // as "  " becomes undefined.
        const owner = scope.taskOwnerUserId ?? (stored.ownerUserId?.trim() || undefined);
        return api.updateCompileConfig(scope, input, owner).catch((cause: unknown) => {
          // A change whose response was lost may be stored.
          void queries.invalidateQueries({ queryKey: configKey });
          throw new Error(configurationSaveErrorText(cause, t), { cause });
        });
      },
    });
    // This comes before the check of `ok`, so that after a refused save the cache still shows the
    // latest stored version.
    cacheConfig(queries, scope, compileName, latest);
    if (!ok) throw new Error(configurationChangedText(t));
    return latest;
  }

  // Rejects a save from a form whose identity has changed or that has unmounted, or whose input
  // names another configuration.
  async function save(loaded: CompileConfigRecord, input: CompileConfigUpdateInput) {
    if (lifetime().aborted || !config || input.compileName !== compileName) {
      throw new Error(configurationChangedText(t));
    }
    assertWritable();
    // Asks the client and not the rendered `isSaving`, which is still false when two clicks arrive
    // before the next render.
    if (queries.isMutating({ mutationKey }) > 0) {
      throw new Error(t('compile_configuration_saving', {}, '配置正在保存，请稍候'));
    }
    // Later changes to the caller's object must not reach a write that is still waiting for its
    // read.
    const copy = structuredClone(input);
    // The cache notifies its observers in a later task. Until then the form is still disabled, and can't take the focus.
    const notified = () => new Promise<void>((resolve) => notifyManager.schedule(resolve));
    return mutation.mutateAsync(() => write(loaded, copy)).finally(notified);
  }

  return {
    config,
    identity,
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

/**
 * Keeps a response for a different name from being shown, or used as the base of a save.
 */
function requestedConfig({ config }: CompileConfigPage, compileName: string): CompileConfigRecord {
  if (config.compileName === compileName) return config;
  throw new CompileResponseError('Compile configuration does not match the requested CompileName');
}

/**
 * Only the cause of a save error supplies its text. An empty message falls through to the
 * "unconfirmed" text, since the change may have been stored.
 */
function configurationSaveErrorText(error: unknown, t: Translate): string {
  const message = error instanceof CompileConfigurationSaveError && errorMessageOf(error.cause);
  return message || t('compile_configuration_save_unconfirmed', {}, '保存结果未确认，请刷新查看');
}

function cacheConfig(
  queries: QueryClient,
  scope: TaskManagementScope,
  compileName: string,
  config: CompileConfigRecord,
): void {
  // Both sets of cached queries carry a copy of the configuration, so both must be updated.
  const keys = [
    CompileQueryKeys.configDetails(scope, compileName),
    CompileQueryKeys.configRuns(scope, compileName),
  ];
  for (const queryKey of keys) {
    // Infinite queries hold a list of pages and get the configuration in each; single pages get it
    // directly. Their runs and cursors stay as they were, and a query without data stays empty.
    queries.setQueriesData<CompileConfigPage | InfiniteData<CompileConfigPage>>({ queryKey }, (cached) => {
      if (!cached) return cached;
      if ('pages' in cached) return { ...cached, pages: cached.pages.map((page) => ({ ...page, config })) };
      return { ...cached, config };
    });
  }
  // Not awaited, so the save doesn't wait for these queries to be read again.
  void queries.invalidateQueries({ queryKey: CompileQueryKeys.configs(scope) });
}
