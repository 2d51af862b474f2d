import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { useHasLasted } from '@workspace-ui/components/file-preview/states/use-has-lasted';
import { RequestNoticesContext } from '@workspace-ui/context/request-notices-context';
import { translate } from '@workspace-ui/i18n/translate';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { useContext, useEffect } from 'react';
import type { WikiSaveFeedback } from '../content/preview-session';

/** A shorter save needs no toast, which a screen reader would read out all the same. */
const SHORT_SAVE_MS = 300;

/** Shows a toast while a wiki page is being saved, and another when it has been. */
export function WikiSaveNotices({ feedback }: { feedback: WikiSaveFeedback | undefined }) {
  const [show, holder] = useMessageNotices();
  const isActive = useContext(RequestNoticesContext)?.active ?? true;

  const isSlow = useHasLasted(isActive && feedback?.status === 'saving', SHORT_SAVE_MS);

  useEffect(() => {
    if (!isSlow) return;
    const content = translate('file_browser_wiki_save_saving_content', '正在保存，请稍候。');
    return show('info', { content, icon: <LoadingIcon />, duration: 0 });
  }, [isSlow, show]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: coming back to the page must not repeat the toast
  useEffect(() => {
    if (!isActive || feedback?.status !== 'success') return;
    const content = feedback.indexing
      ? translate('file_browser_wiki_save_indexing_content', '已保存，正在更新文件索引')
      : translate('file_browser_wiki_save_success_content', '保存成功');
    show('success', { id: 'wiki-saved', content, closable: true });
  }, [feedback]);

  return holder;
}
