/** Removes the pictures that the browser would fetch from a server as soon as the drawing is in the page. */
export function withoutRemoteImages(svg: string): string {
  // Nothing is loaded inside a template.
  const template = document.createElement('template');
  template.innerHTML = svg;
  for (const image of template.content.querySelectorAll('image, img')) {
    const source =
      image.getAttribute('href') ?? image.getAttribute('xlink:href') ?? image.getAttribute('src');
    if (!source?.startsWith('data:')) image.remove();
  }
  return template.innerHTML;
}
