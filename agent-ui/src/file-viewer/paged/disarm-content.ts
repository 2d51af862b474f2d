const ACTIVE_ELEMENTS = 'script, style, link, meta, base, form, iframe, frame, object, embed';
const ADDRESS_ATTRIBUTES = ['src', 'srcset', 'href', 'xlink:href', 'poster', 'background'];
const LOCAL_URL = /url\(["']?(data:[\w/+.;=-]*,[\w+/=]*|blob:[\w:/.-]+|#[\w.-]+)["']?\)/gi;

/** Removes from a rendered document whatever could run, load something from outside, or leave the page. */
export function disarmContent(root: ParentNode): void {
  for (const element of root.querySelectorAll(ACTIVE_ELEMENTS)) element.remove();
  for (const element of root.querySelectorAll('*')) {
    const target = element.localName === 'a' ? safeLinkTarget(element.getAttribute('href')) : undefined;
    for (const { name, value } of [...element.attributes]) {
      const isOutside = ADDRESS_ATTRIBUTES.includes(name)
        ? !/^(data:|blob:|#)/.test(value)
        : loadsResource(value);
      if (isOutside || name.startsWith('on')) element.removeAttribute(name);
    }
    if (element.localName !== 'a') continue;
    if (target) element.setAttribute('href', target);
    else element.removeAttribute('href');
  }
}

/** Returns whether CSS text would make the browser request something. */
export function loadsResource(css: string): boolean {
  if (!css.includes('(')) return false;
  const unescaped = css
    .replace(LOCAL_URL, '')
    .replace(/\\([0-9a-f]{1,6})\s?|\\(.)/gi, (_, hex?: string, character?: string) =>
      hex ? String.fromCharCode(Number.parseInt(hex, 16)) : (character ?? ''),
    );
  return /(url|src|image|image-set)\(/i.test(unescaped);
}

/** Returns the target if it is a place in the document, a mail address or a web page of another origin. */
export function safeLinkTarget(href: string | null | undefined): string | undefined {
  if (href?.startsWith('#')) return href;
  if (!href || !URL.canParse(href)) return undefined;
  const url = new URL(href);
  const isForeignPage = /^https?:$/.test(url.protocol) && url.origin !== location.origin;
  return isForeignPage || url.protocol === 'mailto:' ? url.href : undefined;
}

export function openExternalLink(href: string | undefined): void {
  const target = safeLinkTarget(href);
  if (target && !target.startsWith('#')) window.open(target, '_blank', 'noopener,noreferrer');
}

/** A click listener for disarmed content. The browser would follow a link in the application's own window. */
export function followLink(event: Event): void {
  const href = (event.target as Element).closest('a')?.getAttribute('href');
  if (!href) return;
  event.preventDefault();
  const root = event.currentTarget as Element;
  if (href.startsWith('#')) root.querySelector(`[id="${CSS.escape(href.slice(1))}"]`)?.scrollIntoView();
  else openExternalLink(href);
}
