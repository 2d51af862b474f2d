import type { ValidationCode } from './answer-rules';

const FOCUSABLE = 'input:not(:disabled), textarea:not(:disabled), button:not(:disabled), [tabindex]';

/** For each code, the selectors to try in order. */
const CONTROLS_OF_CODE: Record<ValidationCode, string[]> = {
  timeInvalid: ['[name="schedule-time"]'],
  weekdayRequired: ['[role="combobox"]'],
  required: ['[name="custom-answer"]', 'input:not(:disabled), textarea, [aria-haspopup="dialog"]'],
};

export function focusFieldForCode(form: Element | null, code: ValidationCode): void {
  const controls = CONTROLS_OF_CODE[code].map((selector) => form?.querySelector<HTMLElement>(selector));
  controls.find(Boolean)?.focus();
}

export function focusFirstInvalidField(form: Element | null): void {
  const invalid = form?.querySelector<HTMLElement>('[aria-invalid="true"]');
  (invalid?.matches(FOCUSABLE) ? invalid : invalid?.querySelector<HTMLElement>(FOCUSABLE))?.focus();
}

/** An element that was just hidden stays the active one until the next frame. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === document.body || Boolean(focused?.closest('[hidden]'));
}
