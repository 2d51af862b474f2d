import { formatDateTime } from '@ui-base/text/format-date-time';
import type { FileVersion } from '@workspace-ui/server/file-version';
import type { HistoryTexts } from '../texts/history-texts';

/**
 * Returns the local time as "2025-06-12 14:35", with seconds if another version has the same minute. A version without
 * a time has its title.
 */
export function formatVersionTime(version: FileVersion, versions: readonly FileVersion[]): string {
  const minute = minuteOf(version);
  const seconds = versions.some((other) => other.id !== version.id && minuteOf(other) === minute);
  return formatDateTime((version.timestamp ?? Number.NaN) * 1000, { seconds }) ?? version.title;
}

const minuteOf = ({ timestamp = Number.NaN }: FileVersion) => Math.floor(timestamp / 60);

export function versionBadge(version: FileVersion, deletedIds: ReadonlySet<string>, text: HistoryTexts) {
  if (deletedIds.has(version.id)) return text.deletedBadge;
  return version.restored ? text.rollbackBadge : undefined;
}

export function VersionLabel({
  version,
  versions,
  mark,
  badge,
}: {
  version: FileVersion;
  versions: readonly FileVersion[];
  mark?: string;
  badge?: string;
}) {
  const dateTime =
    version.timestamp === undefined ? undefined : new Date(version.timestamp * 1000).toISOString();
  return (
    <span className="kx-file-history__version">
      <time dateTime={dateTime}>{formatVersionTime(version, versions)}</time>
      {mark && <span className="kx-file-history__latest">{mark}</span>}
      {badge && <span className="kx-file-history__badge">{badge}</span>}
    </span>
  );
}
