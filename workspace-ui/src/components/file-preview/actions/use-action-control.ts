import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import type { PreviewActionItem } from '../model/preview-action';
import { usePreviewTexts } from '../model/preview-texts';
import { useActionScope } from './preview-action-scope';

/** Returns a ref that reports the first sight of a control whose action is tagged. */
function useActionExposure(item?: PreviewActionItem) {
  const name = item?.kind === 'download' ? 'file_preview_download_show' : 'file_preview_copy_content_show';
  return useExposureEvent(name, { enabled: item?.kind !== undefined });
}

/** Runs an action from a button or a menu item, and words the outcome of an action that copies. */
export function useActionControl(item: PreviewActionItem) {
  const text = usePreviewTexts();
  const { scope, pending, execute } = useActionScope();
  const { copy, status } = useCopyFeedback(JSON.stringify([scope, item.key, item.copyFeedback?.identity]));
  const feedbacks = { idle: undefined, copied: item.copyFeedback?.successLabel, failed: text.copyFailed };
  return {
    pending,
    copied: status === 'copied',
    feedback: feedbacks[status],
    exposureRef: useActionExposure(item),
    run() {
      if (pending) return;
      void (item.copyFeedback ? copy(() => execute(item)) : execute(item));
    },
  };
}
