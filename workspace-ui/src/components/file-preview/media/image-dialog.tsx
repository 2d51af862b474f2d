import './image-dialog.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { classNames } from '@ui-base/text/class-names';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { usePreviewTexts } from '../model/preview-texts';
import { NextIcon, PreviousIcon } from './media-icons';

/** A step is absent while there is nothing to go to. */
interface ImageSteps {
  onPrevious?(): void;
  onNext?(): void;
}

interface ImageDialogProps extends ImageSteps {
  label: string;
  className?: string;
  busy?: boolean;
  onClose(): void;
  children: ReactNode;
}

/** A modal dialog around an enlarged image. It is open while it is mounted; the arrow keys page. */
export function ImageDialog(props: ImageDialogProps) {
  const { label, className, busy, onPrevious, onNext, onClose, children } = props;
  const text = usePreviewTexts();
  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => dialog.current?.showModal(), []);
  useEscapeLayer(true);

  const page = (event: KeyboardEvent) => {
    const step = { ArrowLeft: onPrevious, ArrowRight: onNext }[event.key];
    if (!step) return;
    event.preventDefault();
    step();
  };
  return (
    <dialog
      ref={dialog}
      className={classNames('kx-file-preview__image-dialog', className)}
      aria-label={label}
      aria-busy={busy}
      onKeyDown={page}
      onClose={onClose}
    >
      {/* Closing through the element gives the focus back to what opened the dialog. */}
      <button
        type="button"
        className="kx-file-preview__image-dialog-close"
        aria-label={text.closePreview}
        onClick={() => dialog.current?.close()}
      >
        <RemoveIcon width={24} height={24} aria-hidden="true" />
      </button>
      {children}
    </dialog>
  );
}

/** The buttons stay focusable at the ends of the list, so that the arrow keys keep working. */
export function ImageNavigationArrows({ onPrevious, onNext }: ImageSteps) {
  const text = usePreviewTexts();
  const arrows = [
    { side: 'previous', label: text.previousImage, Icon: PreviousIcon, step: onPrevious },
    { side: 'next', label: text.nextImage, Icon: NextIcon, step: onNext },
  ];
  return arrows.map(({ side, label, Icon, step }) => (
    <button
      key={side}
      type="button"
      className={`kx-file-preview__image-dialog-arrow kx-file-preview__image-dialog-arrow--${side}`}
      aria-label={label}
      aria-disabled={!step}
      onClick={step}
    >
      <Icon width={24} height={24} aria-hidden="true" />
    </button>
  ));
}
