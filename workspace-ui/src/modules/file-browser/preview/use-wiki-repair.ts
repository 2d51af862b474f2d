import { toError } from '@shared/thrown-values';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { translate } from '@workspace-ui/i18n/translate';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { useLayoutEffect, useRef } from 'react';
import type { FileBrowserState } from '../state/file-browser-state';

/** Opens a file from a directory's list of conflicts, once it is certain that the user may edit it. */
export function useWikiRepair(browser: FileBrowserState, scope: string, enabled: boolean) {
  const [show, notices] = useMessageNotices();
  const current = browser.currentUri && browser.identifyUri(browser.currentUri);
  const check = useRef<AbortController>(undefined);
  const pending = useRef<{ scope: string; target: string }>(undefined);

  // Any arrival ends the check. Only the arrival at its target keeps the repair.
  useLayoutEffect(() => {
    if (!enabled || pending.current?.scope !== scope || pending.current.target !== current)
      pending.current = undefined;
    return () => check.current?.abort();
  }, [scope, current, enabled]);

  const repairFile = useStableCallback(async (uri: string) => {
    if (check.current) return;
    const controller = new AbortController();
    check.current = controller;
    try {
      if (!(await browser.confirmNavigation(uri))) return;
      const canWrite = await browser.permissions.checkWrite(uri, controller.signal);
      if (controller.signal.aborted) return;
      if (!canWrite) {
        show('warning', { content: translate('file_browser_wiki_repair_denied', '没有此文件的编辑权限。') });
        return;
      }
      pending.current = { scope, target: browser.identifyUri(uri) };
      await browser.actions.openResource(uri);
    } catch (error) {
      if (controller.signal.aborted) return;
      pending.current = undefined;
      show('error', { content: toError(error).message });
    } finally {
      check.current = undefined;
    }
  });

  const takeRepair = useStableCallback(() => {
    const isDue = pending.current !== undefined && pending.current.target === current;
    if (isDue) pending.current = undefined;
    return isDue;
  });

  return { repairFile: enabled ? repairFile : undefined, takeRepair, notices };
}
