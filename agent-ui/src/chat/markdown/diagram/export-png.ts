import { saveBlob } from '@ui-base/files/save-blob';

const MAX_SCALE = 2;

/** Saves the diagram as a PNG with a transparent background. Rejects if the browser can't draw or encode it. */
export async function exportMermaidPng(svg: SVGSVGElement): Promise<void> {
  const { width, height } = sizeOf(svg);
  const copy = svg.cloneNode(true) as SVGSVGElement;
  copy.setAttribute('width', String(width));
  copy.setAttribute('height', String(height));
  for (const property of ['transform', 'transform-origin', 'transition', 'cursor'])
    copy.style.removeProperty(property);

  // From an object URL, a picture with HTML labels would taint the canvas.
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`;
  await image.decode();

  const scale = Math.min(window.devicePixelRatio || 1, MAX_SCALE);
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  );
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The canvas has no drawing context.');
  context.scale(scale, scale);
  context.drawImage(image, 0, 0, width, height);
  saveBlob(await canvas.convertToBlob({ type: 'image/png' }), `mermaid-${Date.now()}.png`);
}

function sizeOf(svg: SVGSVGElement): { width: number; height: number } {
  const attribute = (name: string) => Number.parseFloat(svg.getAttribute(name) ?? '');
  const sizes = [
    svg.viewBox.baseVal,
    svg.getBoundingClientRect(),
    { width: attribute('width'), height: attribute('height') },
  ];
  return sizes.find(({ width, height }) => width && height) ?? { width: 800, height: 600 };
}
