import { useAnalyticsRef } from '@workspace-ui/analytics/analytics-context';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { useEffect, useMemo } from 'react';
import { statusOfTasks } from './display-record';

/** Reports how one command ends. */
export interface CommandOperation {
  success(taskKeys: readonly string[]): void;
  fail(error: unknown): void;
  cancel(): void;
}

export interface CommandTelemetry {
  begin(): CommandOperation;
}

type Report = (outcome: string, params?: Record<string, unknown>) => void;

/** Emits the analytics events of commands. A command that starts tasks ends when they do. */
export function useCommandTelemetry(tasks: readonly TaskSnapshot[], sourceKey: string): CommandTelemetry {
  const analytics = useAnalyticsRef();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another source never finishes the old tasks
  const waiting = useMemo(() => new Map<Report, readonly string[]>(), [sourceKey]);

  useEffect(() => {
    for (const [report, keys] of waiting) {
      const own = tasks.filter(({ key }) => keys.includes(key));
      const status = own.length < keys.length ? 'pending' : statusOfTasks(own);
      if (status === 'pending') continue;
      waiting.delete(report);
      if (status === 'error') report('fail', { error_kind: 'business' });
      else report(status === 'cancelled' ? 'cancel' : 'success');
    }
  });

  return useMemo(
    () => ({
      begin() {
        const { operation_id, finish } = startOperationTimer();
        const report: Report = (outcome, params) =>
          analytics.current?.emit(`console_command_${outcome}`, () => ({ ...finish(), ...params }));
        analytics.current?.emit('console_command_submit', () => ({ operation_id }));
        return {
          success(taskKeys) {
            report(taskKeys.length ? 'accepted' : 'success');
            if (taskKeys.length) waiting.set(report, taskKeys);
          },
          fail: (error) => report('fail', { error_kind: errorCategory(error) }),
          cancel: () => report('cancel'),
        };
      },
    }),
    [analytics, waiting],
  );
}
