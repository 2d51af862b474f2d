import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { MouseEvent } from 'react';
import { isAllowedHref } from '../pipeline/link-protocols';
import { type LinkPolicy, type LinkPolicyRecord, type LinkProps, LinkRenderMode } from '../slot-types';

const PLACEHOLDER_BASE = 'https://markdown.invalid';

export function resolveLinkPolicy(policy: LinkPolicy = true, href = ''): LinkPolicyRecord {
  const resolved = typeof policy === 'function' ? policy(href) : policy;
  return typeof resolved === 'boolean' ? { render: resolved } : resolved;
}

export function parseHref(href = ''): URL | undefined {
  const base = href.startsWith('/') ? PLACEHOLDER_BASE : undefined;
  return URL.canParse(href, base) ? new URL(href, base) : undefined;
}

export function navigatesByCallback({ onLinkClick, linkPolicy, href }: LinkProps): boolean {
  return onLinkClick !== undefined && resolveLinkPolicy(linkPolicy, href).navigation === 'callback';
}

/** Calls the callbacks for a click. Returns true if the browser should still open the link. */
export function handleLinkClick(event: MouseEvent<HTMLElement>, link: LinkProps): boolean {
  const parsedUrl = parseHref(link.href);
  const type = parsedUrl?.protocol === 'pelk:' ? LinkRenderMode.pelk : LinkRenderMode.normal;
  const byCallback = navigatesByCallback(link);
  if (byCallback) event.preventDefault();
  const message = type === LinkRenderMode.pelk && !byCallback && parsedUrl?.searchParams.get('msg');
  if (message) link.onSendMessage?.(message);
  const openLink = link.onOpenLink ?? openInNewWindow;
  link.onLinkClick?.(event, { url: link.originalHref ?? link.href, parsedUrl, exts: { type }, openLink });
  if (event.isDefaultPrevented() || !isAllowedHref(link.href, link.allowedLinkProtocols)) return false;
  if (!link.href.startsWith('#')) return true;
  event.preventDefault();
  scrollToFragment(event.currentTarget, link.href.slice(1));
  return false;
}

/** Follows a link that isn't rendered by the `Link` slot, such as one inside a diagram. */
export function followForeignLink(event: MouseEvent<HTMLElement>, link: LinkProps): void {
  const isRendered = resolveLinkPolicy(link.linkPolicy, link.href).render !== false;
  if (isRendered && handleLinkClick(event, link)) openInNewWindow(link.href);
}

function openInNewWindow(url?: string): void {
  if (url) window.open(url, '_blank', 'noopener,noreferrer');
}

function scrollToFragment(from: Element, fragment: string): void {
  const names = [fragment, decodeUriSegment(fragment)].flatMap((name) => [name, `user-content-${name}`]);
  const targets = from.closest('[data-markdown-root]')?.querySelectorAll('[id], a[name]') ?? [];
  const target = [...targets].find(
    (element) => names.includes(element.id) || names.includes(element.getAttribute('name') ?? ''),
  );
  if (fragment) target?.scrollIntoView({ block: 'center' });
}
