/*
 * Draws the console's icons: the two modes have line drawings defined here, and the other names go
 * to the shared icon set.
 */
import { drawing } from '@ui-base/icons/drawing';
import { lines } from '@ui-base/icons/line-art';
import { UiIcon } from '@workspace-ui/icons/ui-icon';

/**
 * Built once when the module loads, so each icon stays the same component across renders and React
 * doesn't remount it.
 */
const MODE_ICONS = {
  conversation: drawing(
    { viewBox: '0 0 12.928 12.867' },
    lines(
      'M2 1h5.6a1.2 1.2 0 0 1 1.2 1.2v3.4a1.2 1.2 0 0 1-1.2 1.2H3.2L.8 8.8V2.2A1.2 1.2 0 0 1 2 1m9 3.9a1.2 1.2 0 0 1 1.1 1.2V12l-2.3-1.9H5.7a1.2 1.2 0 0 1-1.2-1.1',
      1.2,
    ),
  ),
  command: drawing(
    { viewBox: '0 0 11.7 11.7' },
    lines(
      'M2.4.8h6.9a1.6 1.6 0 0 1 1.6 1.6v6.9a1.6 1.6 0 0 1-1.6 1.6H2.4A1.6 1.6 0 0 1 .8 9.3V2.4A1.6 1.6 0 0 1 2.4.8m.9 3.1 1.8 1.7-1.8 1.7m3.3.5h2',
      1.2,
    ),
  ),
};

export function ConsoleIcon({ name }: { name: 'conversation' | 'command' | 'history' | 'newSession' }) {
  // This return also narrows `name` to the two keys of `MODE_ICONS`, which the lookup below relies
  // on for its types.
  if (name === 'history' || name === 'newSession') return <UiIcon name={name} />;
  const Icon = MODE_ICONS[name];
  return <Icon width={13} height={13} aria-hidden focusable="false" />;
}
