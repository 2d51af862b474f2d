import { isComposing } from '@ui-base/controls/is-composing';
import {
  type DragEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useRef,
} from 'react';

const INTERACTIVE =
  'button, a, input, textarea, select, label, [contenteditable], [role="button"], [role="textbox"]';

interface SenderShellProps {
  children: ReactNode;
  canDropFiles: boolean;
  /** Without it drags are left alone. */
  onDropFiles?(files: File[]): void;
  onPressBlank?(): void;
}

/** The frame around the Sender. It follows the Sender's height, and takes presses and drops for the editor. */
export function SenderShell({ children, canDropFiles, onDropFiles, onPressBlank }: SenderShellProps) {
  const shellRef = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const shell = shellRef.current;
    if (!shell?.firstElementChild) return;
    const observer = new ResizeObserver(([entry]) => {
      const height = Math.ceil(entry?.borderBoxSize[0]?.blockSize ?? 0);
      if (height > 0) shell.style.height = `${height}px`;
    });
    observer.observe(shell.firstElementChild);
    return () => observer.disconnect();
  }, []);

  const press = (event: MouseEvent) => {
    const target = event.target as Element;
    // React also passes on the events of popovers, which are elsewhere in the page.
    const isBlank = event.currentTarget.contains(target) && !target.closest(INTERACTIVE);
    if (event.button !== 0 || !isBlank || !onPressBlank) return;
    event.preventDefault();
    onPressBlank();
  };
  const dragOver = (event: DragEvent) => {
    event.preventDefault();
    event.stopPropagation();
    event.dataTransfer.dropEffect = canDropFiles ? 'copy' : 'none';
  };
  const drop = (event: DragEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onDropFiles?.([...event.dataTransfer.files]);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard reaches the editor inside directly
    <div
      ref={shellRef}
      role="presentation"
      className="kx-halvet-bot__sender-shell"
      onMouseDown={press}
      onKeyDownCapture={keepEnterForInputMethod}
      onDragOverCapture={onDropFiles && dragOver}
      onDropCapture={onDropFiles && drop}
    >
      {children}
    </div>
  );
}

function keepEnterForInputMethod(event: KeyboardEvent): void {
  if (event.key === 'Enter' && isComposing(event.nativeEvent)) event.stopPropagation();
}
