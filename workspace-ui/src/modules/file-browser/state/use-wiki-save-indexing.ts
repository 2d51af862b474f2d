/*
 * Remembers which index tasks belong to wiki saves and watches the task list for their end. The
 * returned function adds a task to a map from its tracking key to the URI; the effect takes it out
 * again when it has ended.
 */
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { WriteOutcomesContext } from '@workspace-ui/context/write-outcomes-context';
import { translate } from '@workspace-ui/i18n/translate';
import { isTerminalTaskStatus } from '@workspace-ui/tasks/task-model';
import { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useContext, useEffect, useEffectEvent, useMemo } from 'react';

/**
 * Returns a function that follows the index task of a wiki save. `onIndexed` is called when one completes, and a
 * notice tells any other end.
 */
export function useWikiSaveIndexing(rootUri: string, requestOptions: RequestOptions, onIndexed: () => void) {
  const tellOutcome = useContext(WriteOutcomesContext);
  const { source, tasks, track } = useTaskTracking({
    requestOptions,
    scopeKey: rootUri,
    origin: 'wiki-save-index',
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another source has other tasks
  const followed = useMemo(() => new Map<string, string>(), [source]);
  // Calls the latest `onIndexed` without making it a dependency, so a new callback doesn't rerun
  // the effect.
  const announce = useEffectEvent(onIndexed);

  useEffect(() => {
    const ended = tasks.filter(({ key, status }) => followed.has(key) && isTerminalTaskStatus(status));
    for (const { key, status, error } of ended) {
      const name = uriDisplayName(followed.get(key)!);
      // An ended task may stay in the list, and removing its key keeps it from being told again on
      // the next run.
      followed.delete(key);
      if (status !== 'completed') tellOutcome({ ok: false, text: indexFailure(name, error) });
    }
    // Called once per run: two completed tasks and a failed one give one call and one notice.
    if (ended.some(({ status }) => status === 'completed')) announce();
  }, [tasks, followed, tellOutcome]);

  return useStableCallback((id: string, uri: string) => void followed.set(track({ id, uri }), uri));
}

/**
 * The reason is added after a colon only if the task gave one.
 */
function indexFailure(name: string, reason: string | undefined): string {
  const text = translate(
    'file_browser_wiki_index_failed',
    '“{name}”已保存，但文件索引更新失败，搜索仍会找到旧内容',
    { name },
  );
  return reason ? `${text}: ${reason}` : text;
}
