import type { AriaAttributes, HTMLAttributes } from 'react';

const PLAIN_NAMES = ['id', 'role', 'title', 'lang', 'dir', 'hidden', 'inert'] as const;

/** The attributes that a host may put on a component's outer element. */
export interface ElementAttributes
  extends AriaAttributes,
    Pick<HTMLAttributes<HTMLElement>, (typeof PLAIN_NAMES)[number]> {
  [name: `data-${string}`]: string | number | boolean | undefined;
}

/** Picks the outer element's attributes from the props of a component that has too many options to destructure. */
export function elementAttributes(props: ElementAttributes): ElementAttributes {
  const isAttribute = (name: string) =>
    /^(?:aria|data)-/.test(name) || PLAIN_NAMES.some((plain) => plain === name);
  return Object.fromEntries(Object.entries(props).filter(([name]) => isAttribute(name)));
}
