/**
 * A ref callback for an inline form. Focuses its first empty field, and if the form closes while focused, the focus
 * returns to its opener.
 */
export function takesFocus(form: HTMLElement | null) {
  const opener = document.activeElement;
  const fields = [...(form?.querySelectorAll('input') ?? [])];
  fields.find(({ value }) => value === '')?.focus();
  const giveBack = () => {
    if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
  };
  // Wait until the form has left the DOM.
  return () => queueMicrotask(giveBack);
}
