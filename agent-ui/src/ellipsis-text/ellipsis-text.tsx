import './ellipsis-text.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { type MouseEventHandler, useLayoutEffect, useState } from 'react';
import { useViewerConfig } from '../file-viewer/config/use-viewer-config';

export interface EllipsisTextProps {
  text?: string;
  className?: string;
  /** Turn it off to show a tooltip of your own, with the help of `onEllipsisChange`. */
  showTooltip?: boolean;
  tooltipContentClassName?: string;
  linkHref?: string;
  linkTarget?: string;
  /** Makes the text a link even without `linkHref`. */
  onLinkClick?: MouseEventHandler<HTMLAnchorElement>;
  onEllipsisChange?(isCutOff: boolean): void;
}

/** A text or link on one line, with the full text in a tooltip when the line is cut off. */
export function EllipsisText({
  text = '',
  className,
  showTooltip = true,
  tooltipContentClassName,
  linkHref,
  linkTarget = '_blank',
  onLinkClick,
  onEllipsisChange,
}: EllipsisTextProps) {
  const block = `${useViewerConfig().getPrefixCls('ellipsis-text')}-ellipsis-text`;
  const [element, setElement] = useState<HTMLElement | null>(null);
  const [isCutOff, setCutOff] = useState(false);
  const measure = useStableCallback(() => {
    const next = element !== null && element.scrollWidth > element.clientWidth;
    if (next === isCutOff) return;
    setCutOff(next);
    onEllipsisChange?.(next);
  });

  useLayoutEffect(() => {
    if (!element) return;
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element, measure]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text can overflow a box of the same size
  useLayoutEffect(measure, [element, text]);

  return (
    <Tooltip content={text} disabled={!showTooltip || !isCutOff} className={tooltipContentClassName}>
      {linkHref || onLinkClick ? (
        <a
          ref={setElement}
          className={classNames(`${block}-1`, className)}
          href={linkHref}
          target={linkTarget}
          rel="noreferrer"
          onClick={onLinkClick}
        >
          {text}
        </a>
      ) : (
        <span ref={setElement} className={classNames(`${block}-2`, className)}>
          {text}
        </span>
      )}
    </Tooltip>
  );
}
