/*
 * Draws the line icons of the voice controls, hidden from screen readers, so a button needs its
 * own label.
 */
import { lineIcon } from '@ui-base/icons/line-art';

const HIDDEN = { 'aria-hidden': true };
const MICROPHONE = 'M6 4a2 2 0 0 1 4 0v3.5a2 2 0 0 1-4 0zM3.5 7.5a4.5 4.5 0 0 0 9 0M8 12v2';

export const MicrophoneIcon = lineIcon(16, MICROPHONE, HIDDEN);
/**
 * The microphone's path with a diagonal stroke appended.
 */
export const MicrophoneOffIcon = lineIcon(16, `${MICROPHONE}M2.5 2.5l11 11`, HIDDEN);
export const KeyboardIcon = lineIcon(16, 'M1.5 4h13v8.5h-13zM4.5 7h.01M8 7h.01m3.5 0h.01M5.5 10h5', HIDDEN);
export const CameraIcon = lineIcon(
  16,
  'M2 5h2.5l1-2h5l1 2H14v8H2zM8 6.7a2.1 2.1 0 1 0 0 4.2 2.1 2.1 0 0 0 0-4.2',
  HIDDEN,
);
