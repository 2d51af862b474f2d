import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { Tooltip } from 'antd';
import { type ReactNode, useRef, useState } from 'react';

export interface OverflowTooltipProps {
  children: ReactNode;
  className?: string;
  /** The tooltip's text, or a function that reads it from the element. Defaults to the element's text. */
  tooltip?: string | ((element: HTMLElement) => string);
}

/** A single line that shows its full text in a tooltip when truncated. */
export function OverflowTooltip({ children, className, tooltip }: OverflowTooltipProps) {
  const line = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [text, setText] = useState('');
  const active = useSurfaceActive();

  const readText = (): string => {
    const element = line.current;
    if (!element || element.scrollWidth <= element.clientWidth) return '';
    return (typeof tooltip === 'function' ? tooltip(element) : (tooltip ?? element.textContent)).trim();
  };
  const change = (wanted: boolean) => {
    const whole = wanted ? readText() : '';
    setOpen(whole !== '');
    // Don't clear the text while the tooltip fades out.
    if (whole) setText(whole);
  };
  return (
    <Tooltip open={active && isOpen} title={() => text} onOpenChange={change}>
      <span ref={line} className={className}>
        {children}
      </span>
    </Tooltip>
  );
}
