import { formatDateTime } from '@ui-base/text/format-date-time';
import type { FileVersion } from '@workspace-ui/server/file-version';
import type { HistoryTexts } from '../texts/history-texts';

/** Returns the local time as "2025-06-12 14:35", or the title of a version without a time. */
export function formatVersionTime({ timestamp, title }: FileVersion): string {
  return formatDateTime((timestamp ?? Number.NaN) * 1000) ?? title;
}

export function versionBadge(version: FileVersion, deletedIds: ReadonlySet<string>, text: HistoryTexts) {
  if (deletedIds.has(version.id)) return text.deletedBadge;
  return version.restored ? text.rollbackBadge : undefined;
}

export function VersionLabel({
  version,
  mark,
  badge,
}: {
  version: FileVersion;
  mark?: string;
  badge?: string;
}) {
  const dateTime =
    version.timestamp === undefined ? undefined : new Date(version.timestamp * 1000).toISOString();
  return (
    <span className="kx-file-history__version">
      <time dateTime={dateTime}>{formatVersionTime(version)}</time>
      {mark && <span className="kx-file-history__latest">{mark}</span>}
      {badge && <span className="kx-file-history__badge">{badge}</span>}
    </span>
  );
}
