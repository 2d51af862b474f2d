import { classNames } from '@ui-base/text/class-names';
import { FloatingSurface, type FloatingSurfaceProps } from './floating-surface';

export interface PopoverSurfaceProps
  extends Omit<FloatingSurfaceProps, 'placement' | 'container' | 'topLayer'> {
  placement?: FloatingSurfaceProps['placement'];
  portalContainer?: Element | null;
}

/** The surface of menus and lists. It renders inside the enclosing dialog or menu, within its focus trap. */
export function PopoverSurface({
  placement = 'bottom',
  portalContainer,
  className,
  ...surface
}: PopoverSurfaceProps) {
  return (
    <FloatingSurface
      {...surface}
      topLayer
      placement={placement}
      container={portalContainer ?? '[role="dialog"], [role="menu"]'}
      className={classNames('kx-popover kx-dropdown', className)}
    />
  );
}
