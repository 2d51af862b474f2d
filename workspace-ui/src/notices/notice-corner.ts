import './notice-corner.css';

const CLASS = 'kx-notice-corner';

/** Returns the element in the window's corner that stacks all notice regions, above every dialog. */
export function noticeCorner(): HTMLElement {
  const known = document.querySelector<HTMLElement>(`.${CLASS}`);
  if (known) return known;
  const corner = document.createElement('div');
  corner.className = CLASS;
  corner.popover = 'manual';
  document.body.append(corner);
  corner.showPopover?.();
  return corner;
}
