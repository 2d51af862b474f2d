/*
 * Draws a small icon button for a row's dashboard and reports a click through onOpen. The
 * descriptor's kind and conflict state decide the label, the icon and a CSS modifier together, so
 * the three can't disagree.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import {
  ExperienceBoardIcon,
  WikiBoardIcon,
  WikiConflictBoardIcon,
} from '@workspace-ui/icons/interface-icons';
import type { MouseEvent } from 'react';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';
import type { DashboardTexts } from '../texts/dashboard-texts';

export interface DashboardEntryButtonProps {
  dashboard: DashboardDescriptor;
  labels: DashboardTexts;
  /**
   * Comes from the tree. When false, the button gets tabIndex -1: Tab skips it, but it can still
   * be clicked or focused from code.
   */
  isTabStop: boolean;
  onOpen(): void;
}

const BLOCK = 'kx-file-browser__dashboard';

/** The button at the end of a row that has a dashboard. */
export function DashboardEntryButton({ dashboard, labels, isTabStop, onOpen }: DashboardEntryButtonProps) {
  const { label, Icon, modifier } = appearanceOf(dashboard, labels);
  const open = (event: MouseEvent) => {
    // Keeps the click from bubbling to the row's own handlers, so opening a dashboard doesn't also
    // act as a click on the row.
    event.stopPropagation();
    onOpen();
  };
  return (
    <Tooltip content={label} placement="right" focusVisibleOnly>
      <button
        type="button"
        className={classNames(BLOCK, `${BLOCK}--${dashboard.kind}`, modifier && `${BLOCK}--${modifier}`)}
        aria-label={label}
        tabIndex={isTabStop ? 0 : -1}
        onClick={open}
      >
        <Icon width={12} height={12} />
      </button>
    </Tooltip>
  );
}

function appearanceOf(dashboard: DashboardDescriptor, labels: DashboardTexts) {
  if (dashboard.kind === 'experience') return { label: labels.openExperience, Icon: ExperienceBoardIcon };
  if (dashboard.pendingConflicts)
    return { label: labels.wikiConflicts, Icon: WikiConflictBoardIcon, modifier: 'pending' };
  // Undefined means that the conflict state isn't known, which differs from a known state without
  // conflicts. The first adds the class kx-file-browser__dashboard--unknown, the second adds no
  // modifier. Pending conflicts have already returned above.
  const modifier = dashboard.pendingConflicts === undefined ? 'unknown' : undefined;
  return { label: labels.openWiki, Icon: WikiBoardIcon, modifier };
}
