import type { Properties } from 'hast';

/** Converts the properties of an HTML tree element to React props. */
export function elementProps(properties: Properties): Record<string, unknown> {
  const props: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(properties)) {
    if (value !== undefined && value !== null)
      props[attributeName(name)] = Array.isArray(value) ? value.join(' ') : value;
  }
  return props;
}

function attributeName(property: string): string {
  if (/^aria[A-Z]/.test(property)) return `aria-${property.slice(4).toLowerCase()}`;
  return /^data[A-Z]/.test(property) ? property.replace(/[A-Z]/g, '-$&').toLowerCase() : property;
}
