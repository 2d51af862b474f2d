/*
 * Lets the user pick which version of a file to look at and what to compare it with. The
 * components keep no state of their own: they read the history model and call its setters, so a
 * click becomes visible once the model renders them again. VersionSidebar draws the diff switch
 * and the base select, then hands the same props to VersionList, which draws either a status view
 * or a button for each version.
 */
import '@ui-base/theme/selection-bar.css';
import { Select, Switch } from 'antd';
import { useId } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { VersionHistoryStateView } from '../widgets/version-history-state-view';
import type { OutputVersionModel } from './use-output-version-history';
import { formatVersionTime, type VersionChoice } from './version-choices';

interface VersionSidebarProps {
  history: OutputVersionModel;
  /** A restore is under way, so the selection must not change. */
  isLocked: boolean;
}

/** The comparison controls above the list of a file's versions. */
export function VersionSidebar({ history, isLocked }: VersionSidebarProps) {
  const { t } = useTranslate();
  const id = useId();
  // The switch and the base select wait for the list to be ready. The version buttons check
  // isLocked alone, because VersionList doesn't draw them before then.
  const isDisabled = isLocked || history.listStatus !== 'ready';
  // Both must hold, since the switch can still be on in the model when the selected version has no
  // diff. The switch then shows as off and disabled, and the base select is hidden.
  const showsDiff = history.isDiffVisible && history.canViewDiff;
  return (
    <aside className="kx-output-versions__sidebar">
      <div className="kx-output-versions__compare">
        <label htmlFor={`${id}-changes`}>{t('view_changes', {}, '查看变更')}</label>
        <Switch
          id={`${id}-changes`}
          size="small"
          checked={showsDiff}
          disabled={isDisabled || !history.canViewDiff}
          onChange={(isOn) => history.setDiffVisible(isOn)}
        />
      </div>
      {showsDiff && !history.canViewAddedFileDiff && (
        <div className="kx-output-versions__base">
          <label htmlFor={`${id}-base`}>{t('compile_diff_base_version', {}, '对比起始版本')}</label>
          <Select<string>
            id={`${id}-base`}
            allowClear
            placeholder={t('compile_select_diff_base', {}, '请选择要比较的起始版本')}
            value={history.baseCommitId || undefined}
            options={history.baseChoices.map(({ commitId, updatedAtSeconds }) => ({
              value: commitId,
              label: formatVersionTime(updatedAtSeconds, t),
            }))}
            disabled={isDisabled || !history.commitId}
            onChange={(commitId) => history.selectBaseVersion(commitId ?? '')}
          />
        </div>
      )}
      <VersionList history={history} isLocked={isLocked} />
    </aside>
  );
}

function VersionList({ history, isLocked }: VersionSidebarProps) {
  const { t } = useTranslate();
  const { listStatus, outputSnapshotChoice, versionChoices, commitId } = history;
  // The output snapshot goes first, but versionChoices itself is unchanged, so the "latest" mark
  // stays on its first entry. With a snapshot S and versions A and B, the list reads S, A, B and A
  // is marked.
  const choices = outputSnapshotChoice ? [outputSnapshotChoice, ...versionChoices] : versionChoices;
  if (listStatus !== 'ready')
    return <VersionHistoryStateView status={listStatus} onRetry={history.retryList} />;
  // An empty list means "no versions" only once loading has succeeded, so this must come after the
  // status check.
  if (choices.length === 0) {
    return <VersionHistoryStateView status="ready" title={t('no_history_versions', {}, '暂无历史版本')} />;
  }

  function badgeOf(choice: VersionChoice): string | undefined {
    // Compares by identity, which works because choices holds the very same object. The first
    // match wins, so a snapshot never gets the deleted or restore badge.
    if (choice === outputSnapshotChoice) return t('compile_version_output_snapshot', {}, '本次产出');
    // The model has a single deleted flag, for the selected version, so this badge can appear on
    // the selected row only.
    if (choice.commitId === commitId && history.isDeletedVersion)
      return t('compile_version_deleted_badge', {}, '已删除');
    return choice.isRestore ? t('compile_version_restore_badge', {}, '回退') : undefined;
  }

  return (
    <div className="kx-output-versions__list">
      {choices.map((choice) => {
        const badge = badgeOf(choice);
        return (
          <button
            key={choice.commitId}
            type="button"
            className="kx-selection-bar"
            aria-pressed={choice.commitId === commitId}
            disabled={isLocked}
            onClick={() => history.selectVersion(choice.commitId)}
          >
            {formatVersionTime(choice.updatedAtSeconds, t)}
            {choice === versionChoices[0] && <small>{t('latest', {}, '最新')}</small>}
            {badge && <small className="kx-output-versions__badge">{badge}</small>}
          </button>
        );
      })}
    </div>
  );
}
