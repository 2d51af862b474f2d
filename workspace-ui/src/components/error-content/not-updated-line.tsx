/*
 * Tells the user that a query's data on screen could not be refreshed, and offers a retry. It
 * reuses the inline error view, but with the role `status`, which is less urgent than that view's
 * default `alert`.
 */
import './not-updated-line.css';
import type { UseQueryResult } from '@tanstack/react-query';
import { Button } from '@ui-base/controls/primitives/button';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { formatDateTime } from '@ui-base/text/format-date-time';
import { translate } from '@workspace-ui/i18n/translate';
import { AlertIcon } from './alert-icon';
import { ErrorContent } from './error-content';

export interface NotUpdatedLineProps {
  query: Pick<UseQueryResult, 'isRefetchError' | 'isFetching' | 'error' | 'dataUpdatedAt' | 'refetch'>;
}

/** Says since when a query's data on screen is out of date, and why. Renders nothing while it is current. */
export function NotUpdatedLine({ query }: NotUpdatedLineProps) {
  useTranslationRevision();
  // True only for a query that already has data, so a first load that fails shows nothing here.
  if (!query.isRefetchError) return null;
  const time = timeOrDate(query.dataUpdatedAt);
  return (
    <ErrorContent
      size="inline"
      role="status"
      className="kx-not-updated"
      illustration={<AlertIcon />}
      title={translate('error_content_not_updated_since', '自 {time} 起未更新', { time })}
      description={query.error?.message}
      actions={
        <Button size="small" variant="text" loading={query.isFetching} onClick={() => query.refetch()}>
          {translate('retry', '重试')}
        </Button>
      }
    />
  );
}

/** Leaves out the date if it is today's. */
function timeOrDate(epochMs: number): string {
  // Relies on a space between day and time. Data from 09:30 today gives `09:30`; from an earlier
  // day, the same time follows its date.
  const [day, time] = (formatDateTime(epochMs) ?? '').split(' ');
  const [today] = (formatDateTime(Date.now()) ?? '').split(' ');
  return day === today ? `${time}` : `${day} ${time}`;
}
