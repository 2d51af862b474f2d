/*
 * Draws one page of experiences as a table, with skeleton rows in the same table while the first
 * data loads. A page takes one of three forms: the placeholder for a failed or empty list, the
 * table with skeleton rows, or the table with data. Row numbers continue across pages by means of
 * the context's `startIndex`.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { displayHalvetUri, uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { useNow } from '@ui-base/state/use-now';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { InfoIcon } from '@workspace-ui/icons/interface-icons';
import { formatRelativeTime } from './experience-format';
import { type SectionProps, SectionState } from './experience-section';

export function ExperienceTable({ context, text }: SectionProps) {
  const { data, state, startIndex, pageSize, hasMore, locale, onOpenUri } = context;
  // The rows share one value, so their relative times are measured from the same moment.
  const now = useNow();
  // One page without experiences doesn't mean that there are none.
  const isWholeList = startIndex === 0 && !hasMore;
  // Loading counts only while there are no experiences yet. Rows that are already there stay
  // visible during a reload instead of giving way to skeletons.
  const isLoading = !data.experiences && state?.loading === true;
  // The placeholder appears when there is no data and nothing is loading, for example after an
  // error, or when the whole list is known to be empty. An empty later page still gets the table
  // with its header. No skeleton rows are asked for here, as the table draws its own.
  if (!isLoading && (!data.experiences || (!data.experiences.length && isWholeList))) {
    return <SectionState state={state} text={text} empty={text.empty} skeletonRows={0} />;
  }
  // Keeps the skeleton about as tall as the page to come: with a total of 45 and a start at 40, 5
  // rows are left, so 5 are drawn even if a page holds 20. The minimum of 1 matters because the
  // first skeleton row carries the loading message for screen readers.
  const rowsLeft = data.total === undefined ? pageSize : Math.max(1, data.total - startIndex);
  // `uri` is the row key and must be unique within a page. A missing name is derived from the URI,
  // and missing counts show a dash, while a count of 0 is shown as a number.
  return (
    <table className="kx-experience-dashboard__table" aria-busy={isLoading}>
      <thead>
        <tr>
          <th aria-label={text.index} />
          <th>{text.name}</th>
          <HintedHeader label={text.injection} hint={text.injectionHint} />
          <HintedHeader label={text.listRecall} hint={text.recallHint} />
        </tr>
      </thead>
      <tbody>
        {isLoading && <SkeletonRows count={Math.min(pageSize, rowsLeft)} label={text.loading} />}
        {data.experiences?.map(
          ({ uri, name = uriDisplayName(uri), modTime, isUpdated, injectionCount, recallCount }, index) => (
            <tr key={uri}>
              <td>#{startIndex + index + 1}</td>
              <td>
                <div className="kx-experience-dashboard__name">
                  {FileTypeIcon(name)}
                  <button type="button" title={name} disabled={!onOpenUri} onClick={() => onOpenUri?.(uri)}>
                    {name}
                  </button>
                  {isUpdated && (
                    <span className="kx-experience-dashboard__outcome-tag">{text.updatedTag}</span>
                  )}
                </div>
                <div className="kx-experience-dashboard__meta">
                  <MiddleEllipsisPath value={uri} tooltipContent={displayHalvetUri(uri)} />
                  {modTime && <span aria-hidden="true">·</span>}
                  {modTime && <span>{`${text.updated} ${formatRelativeTime(modTime, locale, now)}`}</span>}
                </div>
              </td>
              <td>{injectionCount?.toLocaleString(locale) ?? '—'}</td>
              <td>{recallCount?.toLocaleString(locale) ?? '—'}</td>
            </tr>
          ),
        )}
      </tbody>
    </table>
  );
}

/**
 * The label sits in the first row alone, so that screen readers don't get it once per row. Each
 * row has four cells to match the header; a new column needs a cell here too.
 */
function SkeletonRows({ count, label }: { count: number; label: string }) {
  return Array.from({ length: count }, (_, row) => row).map((row) => (
    <tr key={row} className="kx-experience-dashboard__skeleton-row">
      <td />
      <td>
        {row === 0 && (
          <span className="kx-visually-hidden" role="status">
            {label}
          </span>
        )}
      </td>
      <td />
      <td />
    </tr>
  ));
}

/**
 * A button although a click does nothing, because it can take the keyboard focus, which plain text
 * in a header cell can't.
 */
function HintedHeader({ label, hint }: { label: string; hint: string }) {
  return (
    <th>
      <Tooltip content={hint}>
        <button type="button">
          {label}
          <InfoIcon className="kx-experience-dashboard__hint-icon" width={12} height={12} />
        </button>
      </Tooltip>
    </th>
  );
}
