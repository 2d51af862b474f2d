/*
 * Draws the icon of an execution status: a loading icon while work is going on, a fixed icon for
 * the statuses in the map, and a help icon for anything else. The span is hidden from assistive
 * technology, so the status also has to appear as text beside it.
 */
import './execution-status-icon.css';
import {
  CircleCheckIcon,
  CircleCrossIcon,
  CircleIcon,
  CircleMinusIcon,
  HelpIcon,
} from '@renderer/components/icons/line-icons';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import type { ReactNode } from 'react';

/** Lets a host draw its own icons. Returning nothing leaves the default icon. */
export type RenderStatusIcon = (status: string) => ReactNode;

const WORKING_STATUSES = ['committing', 'running', 'cancelling'];

const ICONS = new Map([
  ['pending', CircleIcon],
  ['queued', CircleIcon],
  ['completed', CircleCheckIcon],
  ['failed', CircleCrossIcon],
  ['terminated', CircleMinusIcon],
]);

export function ExecutionStatusIcon({ status }: { status: string }) {
  // Working statuses miss the map too, but their HelpIcon is not rendered because the loading icon
  // is chosen below.
  const Icon = ICONS.get(status) ?? HelpIcon;
  return (
    <span className="kx-execution-icon" data-status={status} aria-hidden="true">
      {WORKING_STATUSES.includes(status) ? <LoadingIcon /> : <Icon size={16} />}
    </span>
  );
}
