import type { Element, Properties } from 'hast';
import type { CSSProperties } from 'react';

/** Converts the properties of an HTML tree element to React props. */
export function elementProps(properties: Properties): Record<string, unknown> {
  const props: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(properties)) {
    if (value !== undefined && value !== null)
      props[attributeName(name)] = Array.isArray(value) ? value.join(' ') : value;
  }
  return props;
}

/** Returns the style for a block's `align` attribute. */
export function alignStyle(node: Element | undefined): CSSProperties | undefined {
  const align = node?.properties.align;
  return align === 'left' || align === 'center' || align === 'right' ? { textAlign: align } : undefined;
}

function attributeName(property: string): string {
  if (/^aria[A-Z]/.test(property)) return `aria-${property.slice(4).toLowerCase()}`;
  return /^data[A-Z]/.test(property) ? property.replace(/[A-Z]/g, '-$&').toLowerCase() : property;
}
