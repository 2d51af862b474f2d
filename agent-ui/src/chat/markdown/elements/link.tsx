import { type KeyboardEvent, useEffect } from 'react';
import { isAllowedHref } from '../pipeline/link-protocols';
import { elementProps } from '../render/element-props';
import { useMarkdownRenderContext } from '../render-context';
import type { LinkProps } from '../slot-types';
import { handleLinkClick, navigatesByCallback, parseHref, resolveLinkPolicy } from './link-behaviour';

/** Footnotes and anchors need these attributes of the original element. */
const KEPT_PROPERTIES = [
  'id',
  'name',
  'ariaLabel',
  'ariaDescribedBy',
  'dataFootnoteRef',
  'dataFootnoteBackref',
];

export function Link(link: LinkProps) {
  const { href, children, onLinkRender } = link;
  const { prefix } = useMarkdownRenderContext();
  useEffect(() => {
    if (href) onLinkRender?.({ url: href, parsedUrl: parseHref(href) });
  }, [href, onLinkRender]);

  if (resolveLinkPolicy(link.linkPolicy, href).render === false) {
    return <span className={`${prefix}__link-disabled`}>{children}</span>;
  }
  const byCallback = navigatesByCallback(link);
  const address = !byCallback && isAllowedHref(href, link.allowedLinkProtocols) ? href : undefined;
  const needsKeyboard = link.onLinkClick !== undefined && !address;
  const kept = Object.fromEntries(KEPT_PROPERTIES.map((name) => [name, link.raw?.properties[name]]));
  return (
    <a
      {...elementProps(kept)}
      className={`${prefix}__link`}
      href={address}
      title={link.title}
      rel="noreferrer"
      target={address?.startsWith('#') ? undefined : '_blank'}
      role={needsKeyboard ? 'link' : undefined}
      tabIndex={needsKeyboard ? 0 : undefined}
      onKeyDown={needsKeyboard ? clickOnEnter : undefined}
      onAuxClick={byCallback || address?.startsWith('#') ? (event) => event.preventDefault() : undefined}
      onClick={(event) => handleLinkClick(event, link)}
    >
      {children}
    </a>
  );
}

function clickOnEnter(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  event.currentTarget.click();
}
