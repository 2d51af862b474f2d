import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { Tooltip } from 'antd';
import { type ReactNode, useRef, useState } from 'react';

export interface OverflowTooltipProps {
  children: ReactNode;
  className?: string;
  /** What the tooltip says, or how to read it from the element; its own text by default. */
  tooltip?: string | ((element: HTMLElement) => string);
}

/** One line, whose whole text is at hand where it is cut off. */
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
    // A tooltip that fades out keeps its text.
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
