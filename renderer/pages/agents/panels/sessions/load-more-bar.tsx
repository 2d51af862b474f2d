import './load-more-bar.css';
import { countOf } from '@renderer/language/count-of';
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import { type SessionPaging, useLoadMore } from './use-load-more';

interface LoadMoreBarProps {
  language: InterfaceLanguage;
  shownCount: number;
  paging: SessionPaging;
}

/** The footer of the session list. It must be inside the list's scroll container. */
export function LoadMoreBar({ language, shownCount, paging }: LoadMoreBarProps) {
  const { loaded, total, hasMore, isLoadingMore } = paging;
  const { end, loadMore } = useLoadMore(paging);
  return (
    <div className="kx-load-more" ref={end}>
      {hasMore ? (
        <>
          {pickText(language, `已加载 ${loaded} / ${total} 条`, `Loaded ${loaded} / ${total}`)}
          <Button type="text" size="small" loading={isLoadingMore} onClick={loadMore}>
            {pickText(language, '加载更多', 'Load More')}
          </Button>
        </>
      ) : (
        shownCount > 0 &&
        pickText(language, `已显示全部 ${shownCount} 条会话`, `Showing all ${countOf(shownCount, 'session')}`)
      )}
    </div>
  );
}
