const EXAMINED_CHARACTERS = 4096;
/** About one character in ten of compressed data is a control character. A text has a stray one at most. */
const MAX_CONTROL_SHARE = 0.05;
const MIN_CONTROLS = 8;

/** Leaves out white space, and the backspace and escape of a terminal's log. */
const CONTROL = /[\x00-\x07\x0e-\x1a\x1c-\x1f]/g;

/** Whether a text is really binary data that has been decoded. */
export function isBinaryText(text: string): boolean {
  const head = text.slice(0, EXAMINED_CHARACTERS);
  const controls = head.match(CONTROL)?.length ?? 0;
  return controls >= MIN_CONTROLS && controls > head.length * MAX_CONTROL_SHARE;
}
