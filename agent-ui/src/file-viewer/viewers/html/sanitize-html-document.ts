import { HTML_BRIDGE_HASH } from '@shared/html-bridge-hash';
import createPurifier from 'dompurify';
import { annotationFillColor, defaultAnnotationTheme } from '../../annotations/annotation-theme';
import bridgeScript from './html-preview-bridge.js?raw';

export interface BridgeOptions {
  token: string;
  enableSelection: boolean;
}

export const BRIDGE_CHANNEL = 'agentic-file-viewer-html-bridge';

/** An inline document resolves `#x` against the application's address, so its links name the frame's own. */
const INLINE_ADDRESS = 'about:srcdoc';
/** No element has this id: a link to it keeps its look and does nothing. */
const NOWHERE = '#agentic-file-viewer-nowhere';

const purifier = createPurifier(window);
// Keeps ids such as "title", which links point at. Only an image's id can shadow a property of `document`.
purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
  if (attribute.attrName === 'id' && element.localName !== 'img') attribute.forceKeepAttr = true;
});

let declaredScheme: string | undefined;
purifier.addHook('uponSanitizeElement', (node) => {
  if (!(node instanceof HTMLMetaElement) || node.name.toLowerCase() !== 'color-scheme') return;
  if (/^[a-z\s-]+$/i.test(node.content)) declaredScheme ??= node.content;
});

/** Returns a complete document that can't run anything of its own or navigate away, for a frame's `srcdoc`. */
export function sanitizeHtmlDocument(html: string, bridge?: BridgeOptions): string {
  declaredScheme = undefined;
  const root = purifier.sanitize(html, {
    WHOLE_DOCUMENT: true,
    RETURN_DOM: true,
    FORBID_TAGS: ['script', 'iframe', 'object', 'embed', 'form', 'base', 'meta'],
    FORBID_ATTR: ['target', 'download'],
  }) as HTMLElement;

  for (const link of root.querySelectorAll('a, area')) {
    const href = link.getAttribute('href') ?? link.getAttribute('xlink:href');
    if (href === null) continue;
    link.removeAttribute('xlink:href');
    link.setAttribute('href', INLINE_ADDRESS + (href.startsWith('#') ? href : NOWHERE));
  }

  const create = (tag: string, attributes: Record<string, string>, text = '') => {
    const element = root.ownerDocument.createElement(tag);
    for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
    element.textContent = text;
    return element;
  };
  const head = root.querySelector('head') ?? root.insertBefore(create('head', {}), root.firstChild);
  head.prepend(
    create('meta', { 'http-equiv': 'Content-Security-Policy', content: framePolicy(bridge !== undefined) }),
    // Without a base, relative addresses would be asked of the application's own server.
    create('base', { href: INLINE_ADDRESS }),
    // A page that sets only some colours expects the others to be those of a light page.
    create(
      'style',
      { id: 'agentic-file-viewer-html-theme' },
      `:where(html){color-scheme:${declaredScheme ?? 'light'}}`,
    ),
  );
  if (bridge) {
    // The script's text is fixed by its hash, so its settings travel as attributes.
    const settings = {
      'data-channel': BRIDGE_CHANNEL,
      'data-token': bridge.token,
      'data-selection': String(bridge.enableSelection),
      'data-fallback-color': annotationFillColor(undefined, defaultAnnotationTheme),
    };
    head.append(create('style', { id: 'agentic-file-viewer-bridge-style' }));
    root.querySelector('body')?.append(create('script', settings, bridgeScript));
  }
  return `<!doctype html>${root.outerHTML}`;
}

function framePolicy(allowsBridge: boolean): string {
  return [
    "default-src 'none'",
    'img-src data: blob: https: http:',
    "style-src 'unsafe-inline' https: http:",
    'font-src data: https: http:',
    'media-src blob: https: http:',
    `script-src '${allowsBridge ? HTML_BRIDGE_HASH : 'none'}'`,
    "object-src 'none'",
    "frame-src 'none'",
    "form-action 'none'",
    'base-uri about:',
  ].join('; ');
}
