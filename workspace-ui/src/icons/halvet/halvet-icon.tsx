import type { IconProps } from '@ui-base/icons/drawing';
import { LINE_WIDTHS } from '@ui-base/icons/line-art';
import { type ComponentType, type Context, createContext, type SVGProps, useContext } from 'react';

export interface HalvetIconProps extends IconProps {
  /** The prefix of the icon's class names. */
  prefix?: string;
  /** Draws the parts that have a colour of their own in the text colour, too. */
  useCurrentColor?: boolean;
  spin?: boolean;
}

export interface IconPrefix {
  prefix: string;
}

const DEFAULT_PREFIX = 'halvet';

/** Each set has a context of its own. */
export const createIconPrefixContext = (): Context<IconPrefix> => createContext({ prefix: DEFAULT_PREFIX });

type Part = SVGProps<SVGPathElement>;

/** A filled part. `useCurrentColor` overrides its own fill. */
/* @__NO_SIDE_EFFECTS__ */
export const area = (d: string, fill = 'currentColor', fillOpacity?: number): Part => ({
  d,
  fill,
  fillOpacity,
});

/* @__NO_SIDE_EFFECTS__ */
export const line = (box: keyof typeof LINE_WIDTHS, d: string, stroke = 'currentColor'): Part => ({
  d,
  stroke,
  strokeWidth: LINE_WIDTHS[box],
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
});

/** For icons that are stretched to the width and height given. */
export const STRETCHED: IconProps = { preserveAspectRatio: 'none', overflow: 'visible', display: 'block' };

/* @__NO_SIDE_EFFECTS__ */
export function halvetIcon(
  context: Context<IconPrefix>,
  name: string,
  viewBox: string,
  parts: readonly Part[],
  defaults?: HalvetIconProps,
): ComponentType<HalvetIconProps> {
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each icon, when its module loads
  return function HalvetIcon(own: HalvetIconProps) {
    const {
      className = '',
      width = '1em',
      height = '1em',
      prefix: ownPrefix,
      useCurrentColor,
      spin,
      ...svg
    } = { ...defaults, ...own };
    const { prefix: setPrefix } = useContext(context);
    const prefix = `${ownPrefix || setPrefix || DEFAULT_PREFIX}-icon`;
    return (
      // biome-ignore lint/a11y/noSvgWithoutTitle: callers label meaningful icons
      <svg
        className={`${prefix} ${prefix}-${name}${spin ? ` ${prefix}-loading` : ''} ${className}`}
        width={width}
        height={height}
        viewBox={viewBox}
        fill="none"
        xmlns="http://www.w3.org/2000/svg"
        {...svg}
      >
        {parts.map(({ fill, ...part }) => (
          <path key={part.d} {...part} fill={fill && useCurrentColor ? 'currentColor' : fill} />
        ))}
      </svg>
    );
  };
}
