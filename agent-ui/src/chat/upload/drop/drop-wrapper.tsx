/*
 * Wraps content in a div that takes dropped files and covers it with an overlay during the drag.
 * useFileDragOver supplies both the event handlers and the isDragging flag. The flag goes to the
 * caller's renderOverlay, which then replaces the default overlay, or else to UploadDropOverlay as
 * its visibility.
 */
import '../upload.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { lineIcon } from '@ui-base/icons/line-art';
import { classNames } from '@ui-base/text/class-names';
import type { CSSProperties, HTMLAttributes, ReactNode } from 'react';
import { useFileDragOver } from './use-file-drag-over';

export interface UploadDropOverlayProps {
  visible?: boolean;
  text?: ReactNode;
  icon?: ReactNode;
  className?: string;
  style?: CSSProperties;
}

export interface DropWrapperProps {
  onDropFiles(files: File[]): void;
  children?: ReactNode;
  disabled?: boolean;
  overlayText?: ReactNode;
  /**
   * Spread last, so a `visible` or `text` given here wins over the drag state and over
   * overlayText.
   */
  overlayProps?: UploadDropOverlayProps;
  /**
   * Called on every render, also while nothing is dragged, so it decides itself what to show when
   * isDragging is false.
   */
  renderOverlay?(isDragging: boolean): ReactNode;
  className?: string;
  style?: CSSProperties;
  /**
   * Spread after the drop handlers: an onDrop given here replaces the built-in one instead of
   * running beside it.
   */
  wrapperProps?: HTMLAttributes<HTMLDivElement>;
}

const DropIcon = lineIcon(16, 'M8 10V2.5M5 5.5l3-3 3 3M2.5 10v3.5h11V10', {
  width: 18,
  height: 18,
  'aria-hidden': true,
});

/** A block that accepts dropped files, and shows an overlay while files are dragged over it. */
export function DropWrapper({
  onDropFiles,
  children,
  disabled,
  overlayText,
  overlayProps,
  renderOverlay,
  className,
  style,
  wrapperProps,
}: DropWrapperProps) {
  const block = useBlockClass('upload-drop-wrapper');
  const { isDragging, handlers } = useFileDragOver(onDropFiles, disabled);
  return (
    <div {...handlers} {...wrapperProps} className={classNames(`${block}--wrapper`, className)} style={style}>
      {children}
      {renderOverlay ? (
        renderOverlay(isDragging)
      ) : (
        <UploadDropOverlay visible={isDragging} text={overlayText} {...overlayProps} />
      )}
    </div>
  );
}

export function UploadDropOverlay({
  visible,
  text,
  icon = <DropIcon />,
  className,
  style,
}: UploadDropOverlayProps) {
  const t = useAgenticTranslation('upload');
  const block = useBlockClass('upload-drop-wrapper');
  if (!visible) return null;
  return (
    <div className={classNames(`${block}--overlay`, className)} style={style}>
      {icon}
      {text ?? t('dropHint')}
    </div>
  );
}
