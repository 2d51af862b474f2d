import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { displayHalvetUri, uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { InfoIcon } from '@workspace-ui/icons/interface-icons';
import { formatRelativeTime } from './experience-format';
import { type SectionProps, SectionState } from './experience-section';

export function ExperienceTable({ context, text }: SectionProps) {
  const { data, state, startIndex, pageSize, hasMore, locale, onOpenUri } = context;
  // One page without experiences doesn't mean that there are none.
  const isWholeList = startIndex === 0 && !hasMore;
  if (!data.experiences || (!data.experiences.length && isWholeList)) {
    const rowsLeft = data.total === undefined ? pageSize : Math.max(1, data.total - startIndex);
    return (
      <SectionState
        state={state}
        text={text}
        empty={text.empty}
        skeletonRows={Math.min(pageSize, rowsLeft)}
      />
    );
  }
  return (
    <table className="kx-experience-dashboard__table">
      <thead>
        <tr>
          <th aria-label={text.index} />
          <th>{text.name}</th>
          <HintedHeader label={text.injection} hint={text.injectionHint} />
          <HintedHeader label={text.listRecall} hint={text.recallHint} />
        </tr>
      </thead>
      <tbody>
        {data.experiences.map(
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
                  {modTime && <span>{`· ${text.updated} ${formatRelativeTime(modTime, locale)}`}</span>}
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
