/** Scrolls `container`, and nothing around it, so that `box` is centred vertically and visible sideways. */
export function centerInView(container: HTMLElement, box: DOMRect): void {
  const view = container.getBoundingClientRect();
  container.scrollTop += box.top - view.top - (view.height - box.height) / 2;
  if (box.left < view.left || box.right > view.right)
    container.scrollLeft += box.left - view.left - view.width / 2;
}
