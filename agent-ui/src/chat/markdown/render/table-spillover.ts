/*
 * Translates the table spillover setting into one data attribute, which switches the effect on or
 * off, and a set of CSS variables holding the sizes.
 */
import type { TableSpillover } from '../markdown-props';

const VARIABLES = {
  outerInlineSize: '--quarnel-table-spillover-outer-inline-size',
  innerInlineSize: '--quarnel-table-spillover-inner-inline-size',
  outsidePaddingInlineStart: '--quarnel-table-spillover-outside-padding-inline-start',
  outsidePaddingInlineEnd: '--quarnel-table-spillover-outside-padding-inline-end',
  insidePaddingInlineEnd: '--quarnel-table-spillover-inside-padding-inline-end',
};

/** Returns the root's attributes and style variables that let wide tables reach beyond the text column. */
export function tableSpilloverProps(spillover: boolean | TableSpillover | undefined) {
  if (spillover === undefined) return {};
  const settings: TableSpillover = typeof spillover === 'boolean' ? { enabled: spillover } : spillover;
  // `forceDisabled` wins over `enabled: true`, and settings that leave out `enabled` count as
  // switched on.
  const disabled = settings.forceDisabled || settings.enabled === false;
  // Sizes that aren't given stay in the record as undefined, which is the case for all of them
  // when the setting is a boolean.
  const sizes = Object.entries(VARIABLES).map(([name, variable]) => [
    variable,
    settings[name as keyof typeof VARIABLES],
  ]);
  return {
    attributes: { [disabled ? 'data-table-spillover-force-disable' : 'data-table-spillover']: 'true' },
    variables: Object.fromEntries(sizes) as Record<string, string | undefined>,
  };
}
