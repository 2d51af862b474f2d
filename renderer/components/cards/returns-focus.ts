/** A ref callback for an inline form. If the form closes while focused, the focus returns to its opener. */
export function returnsFocus() {
  const opener = document.activeElement;
  const giveBack = () => {
    if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
  };
  // Wait until the form has left the DOM.
  return () => queueMicrotask(giveBack);
}
