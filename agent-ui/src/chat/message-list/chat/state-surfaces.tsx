/*
 * Renders what a message list shows apart from its rows: a loading or empty state in their place,
 * and a loading mark for a page at either edge. Props alone decide what appears, and the host can
 * replace each default. The default loading views have the role `status`, so that assistive
 * technology can announce them.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import type { ReactNode } from 'react';
import { useAgenticTranslation } from '../../texts/agentic-locale';
import type { PageDirection, PaginationEdge } from './chat-message-list-props';

const BLOCK = 'message-list-components-chat-state-surfaces';

interface StateSurfaceProps {
  loading: boolean;
  loadingState: ReactNode;
  emptyState: ReactNode;
}

/** Stands in for the rows while there are none. */
export function StateSurface({ loading, loadingState, emptyState }: StateSurfaceProps) {
  const block = useBlockClass(BLOCK);
  const t = useAgenticTranslation('messageList');
  // Null falls back to the default here, so a host that wants no loading view has to pass `false`.
  const loadingView = loadingState ?? (
    <div role="status" aria-label={t('aria.loadingMessages')} className={`${block}-appearance-2`}>
      <Spinner />
      {t('loadingMessagesText')}
    </div>
  );
  // Here null counts as given and leaves the surface blank; only `undefined` brings the default
  // text.
  const emptyView = emptyState === undefined ? t('emptyState') : emptyState;
  return (
    <div className={`${block}-appearance-1`} data-chat-message-list-state="">
      {loading ? loadingView : emptyView}
    </div>
  );
}

export function PagingIndicator({
  direction,
  edge,
}: {
  direction: PageDirection;
  edge: PaginationEdge | undefined;
}) {
  const block = useBlockClass(BLOCK);
  const t = useAgenticTranslation('messageList');
  // Follows the host's `isLoading`, not the pager's own record of a load in flight.
  if (!edge?.isLoading) return null;
  return (
    <div className={`${block}-appearance-3`} data-chat-message-list-pagination-loading={direction}>
      {edge.loadingState ?? (
        <div
          role="status"
          aria-label={t(direction === 'before' ? 'aria.loadingHistory' : 'aria.loadingMessages')}
          className={`${block}-2`}
          data-chat-message-list-default-pagination-loading=""
        >
          <Spinner />
        </div>
      )}
    </div>
  );
}

function Spinner() {
  return (
    <span data-chat-message-list-loading-icon="">
      <LoadingIcon />
    </span>
  );
}
