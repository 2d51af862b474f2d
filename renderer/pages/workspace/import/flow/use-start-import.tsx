/*
 * Builds an import run from a form's items and wires it to the connection, the replace question
 * and the notices. The run calls back for lookups, decisions and task states while it works. When
 * it ends, its snapshot decides what is reported: finished items go to the statistics and to
 * `onImported`, and then either a lasting failure notice or a success toast appears.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { trackLongWork } from '@renderer/platform/unfinished-work';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { lookAt } from '@workspace-ui/server/files';
import type { ImportRunDialogProps } from '../import-dialog-props';
import { FailureList, failureTitle, successText } from './import-report';
import { type ImportItem, ImportRun } from './import-run';
import { askToReplace } from './replace-question';

interface ImportStart {
  /** For the statistics. */
  import_kind: string;
  watch_enabled?: boolean;
  items: readonly ImportItem[];
  target: string;
  /** The earlier run whose failed items are repeated. Its notice closes. */
  repeated?: ImportRun;
}

/**
 * Returns a function that starts a run. The run outlives the caller, and reports its end in one message wherever
 * the user is by then.
 */
export function useStartImport({
  targetKey,
  language,
  onImported,
}: Pick<ImportRunDialogProps, 'targetKey' | 'language' | 'onImported'>) {
  const client = useClientOrDefault();
  const { toast, keepFailure, closeFailure } = useNotices();
  const text = textIn(language);
  const texts = {
    failed: text('导入失败，请重试', 'Import failed. Please try again.'),
    unanswered: text('服务器没有及时响应', 'The server did not answer in time'),
    takenMeanwhile: text(
      '上传期间目标位置出现了同名内容，未替换',
      'Something with this name appeared there during the upload, and was kept',
    ),
    taskLost: text('无法确认服务端是否已处理完成', 'The server no longer says whether it was processed'),
    replaced: (name: string) =>
      text(
        `与“${name}”被存为同一个文件，只保留了其中一个。请导入到其他目录`,
        `Stored as the same file as “${name}”, so only one of them was kept. Import it into another directory`,
      ),
  };

  // Asks anew on each call, because the connection can be switched while a run goes on.
  const isCurrentTarget = async () => (await DesktopApi.workbench.getTargetKey()) === targetKey;

  return ({ items, target, repeated, ...statistics }: ImportStart): ImportRun => {
    // A repeat takes over the addresses of the earlier run, and that run's failure notice goes
    // away before the new one can report.
    if (repeated) closeFailure(repeated.id);
    const run = new ImportRun({
      items,
      target,
      texts,
      addresses: repeated?.addresses,
      lookAt: async (uri) => {
        const entry = await lookAt(client, uri);
        // Checked after the lookup, so an entry that arrives once the connection has changed is
        // dropped, not taken for one of this target.
        if (await isCurrentTarget()) return entry;
        throw new Error(text('连接已切换', 'The connection was switched'));
      },
      askToReplace: (taken) => askToReplace(taken, language),
      getTaskStatus: async (taskId) => {
        // Checked before the request here: after a switch the run gets 'elsewhere' and no status
        // is asked for.
        const isCurrent = await isCurrentTarget();
        return isCurrent ? DesktopApi.workbench.getTaskStatus(taskId, targetKey) : 'elsewhere';
      },
    });
    void trackLongWork(run.sent);
    void run.ended.then((snapshot) => {
      const done = snapshot.items.filter(({ status }) => status === 'done');
      if (done.length > 0) {
        RendererTelemetry.track('resource_imported', { ...statistics, outcome: 'success' });
        // The last finished item that has an address wins. If none has one, the target directory
        // is passed on.
        onImported(done.findLast(({ uri }) => uri)?.uri ?? target);
      }
      // Independent of the branch above: with two items done and one failed, `onImported` runs and
      // the failure notice appears as well.
      if (snapshot.items.some(({ status }) => status === 'failed')) {
        keepFailure({
          key: run.id,
          title: failureTitle(snapshot, language),
          content: (
            <>
              <div>{text('目标：', 'Target: ') + target}</div>
              <FailureList items={snapshot.items} language={language} />
            </>
          ),
        });
      } else {
        const message = successText(snapshot, target, language);
        if (message) toast('success', message);
      }
    });
    return run;
  };
}
