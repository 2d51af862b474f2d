/** As `ref` of a form that opens in the page: a focus that goes with it goes back to what opened it. */
export function returnsFocus() {
  const opener = document.activeElement;
  const giveBack = () => {
    if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
  };
  // Once the form is gone.
  return () => queueMicrotask(giveBack);
}
