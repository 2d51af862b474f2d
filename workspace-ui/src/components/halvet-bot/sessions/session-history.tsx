/*
 * Renders the rows of the history together with its loading, error and empty states, and brings
 * the current session into view. It holds no list of its own: items and states come from the
 * parent, and a row reports its id through `onSelect`. The remaining props go unchanged to the
 * action menu of each row.
 */
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { useUiLocale } from '@ui-base/language/locale-context';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useEffect, useRef } from 'react';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { formatSessionTime } from './format-session-time';
import type { SessionHistoryItem } from './session-header-model';
import { type SessionActions, SessionHistoryActionMenu } from './session-history-action-menu';

interface SessionHistoryProps extends SessionActions {
  items: readonly SessionHistoryItem[];
  currentId?: string;
  isLoading: boolean;
  error?: string;
  texts: BotTexts;
  onSelect(id: string): void;
}

export function SessionHistory({
  items,
  currentId,
  isLoading,
  error,
  texts,
  onSelect,
  ...actions
}: SessionHistoryProps) {
  const locale = useUiLocale();
  const panelRef = useRef<HTMLDivElement>(null);
  const isEmpty = items.length === 0;
  // Undefined until the current session is among the items. The effect below therefore runs when a
  // later page brings it in, but not for pages that leave it unlisted or add others after it.
  const listedCurrentId = items.find(({ id }) => id === currentId)?.id;

  useEffect(() => {
    const panel = panelRef.current;
    const entry = listedCurrentId && panel?.querySelector<HTMLElement>('[aria-current="true"]');
    // With the focus inside the list, scrolling would move the rows away from under the user.
    if (!panel || !entry || panel.contains(document.activeElement)) return;
    // Centres the entry. With an entry 40 high at 600 in a panel 300 high, the result is 600 -
    // (300 - 40) / 2 = 470, which leaves 130 above and below. The browser limits values outside
    // the scroll range.
    panel.scrollTop = entry.offsetTop - (panel.clientHeight - entry.offsetHeight) / 2;
  }, [listedCurrentId]);

  const renderSession = (session: SessionHistoryItem) => {
    // Undefined for a session without a usable date, and the row then has no time element.
    const time = formatSessionTime(session.updatedAt, locale);
    return (
      <div key={session.id} className="kx-halvet-bot__history-row">
        <DropdownItem
          className="kx-halvet-bot__history-option"
          aria-current={session.id === currentId || undefined}
          onClick={() => onSelect(session.id)}
        >
          <span title={session.title}>{session.title}</span>
          {time && <time dateTime={session.updatedAt}>{time}</time>}
        </DropdownItem>
        <SessionHistoryActionMenu session={session} texts={texts} {...actions} />
      </div>
    );
  };

  // The empty text needs a finished load without an error, since otherwise nothing is known about
  // the list. Loading and errors appear above rows that are already there, in a smaller form,
  // instead of replacing them.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form
    <div ref={panelRef} role="group" className="kx-halvet-bot__session-history" aria-busy={isLoading}>
      {isEmpty && !isLoading && !error && (
        <p className="kx-halvet-bot__history-placeholder" role="status">
          {texts.emptySessions}
        </p>
      )}
      {isLoading && (
        <p
          className={isEmpty ? 'kx-halvet-bot__history-placeholder' : 'kx-halvet-bot__history-refreshing'}
          role="status"
        >
          {isEmpty && <LoadingIcon />}
          {texts.loading}
        </p>
      )}
      {error && (
        <ErrorContent
          className="kx-halvet-bot__history-error"
          size={isEmpty ? 'compact' : 'inline-card'}
          title={texts.sessionHistoryLoadFailed}
          details={error}
        />
      )}
      {items.map(renderSession)}
    </div>
  );
}
