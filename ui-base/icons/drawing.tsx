import type { ComponentPropsWithRef, ComponentType } from 'react';

export type IconProps = ComponentPropsWithRef<'svg'>;

/** The root attributes of an SVG that stretches to fill its box. */
export const BLOCK_FRAME: IconProps = {
  preserveAspectRatio: 'none',
  overflow: 'visible',
  style: { display: 'block' },
};

/** Creates an icon from fixed SVG markup. Props override `frame`; styles are merged by property. */
/* @__NO_SIDE_EFFECTS__ */
export function drawing(frame: IconProps, markup: string): ComponentType<IconProps> {
  const content = { __html: markup };
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each icon, when its module loads
  return function Drawing({ style, ...own }: IconProps) {
    const styles = frame.style || style ? { ...frame.style, ...style } : undefined;
    return (
      <svg
        xmlns="http://www.w3.org/2000/svg"
        fill="none"
        {...frame}
        {...own}
        style={styles}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup is a constant of this package
        dangerouslySetInnerHTML={content}
      />
    );
  };
}

/** Hides an icon from assistive technology unless it has an accessible name. */
/* @__NO_SIDE_EFFECTS__ */
export function withIconAria(Drawing: ComponentType<IconProps>, name: string): ComponentType<IconProps> {
  function Icon({ 'aria-label': label, ...rest }: IconProps) {
    return <Drawing aria-hidden={label ? undefined : true} aria-label={label} {...rest} />;
  }
  Icon.displayName = name;
  return Icon;
}
