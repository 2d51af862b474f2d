/*
 * Wraps a trigger in a popover that previews an image, video or audio file, chosen by its MIME
 * type. The open state lives here, `disabled` blocks opening, and an effect tells the host of each
 * change.
 */
import './media-preview.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Popover } from '@ui-base/controls/floating/popover';
import type { TriggerElement } from '@ui-base/controls/floating/use-trigger';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { useEffect, useEffectEvent, useState } from 'react';
import { MediaImage } from '../media-image';
import { AudioPreview } from './audio-preview';
import { VideoPreview } from './video-preview';

interface MediaPreviewPopoverProps {
  /** The MIME type. */
  type: string;
  src: string;
  label?: string;
  disabled?: boolean;
  trigger?: 'click' | 'hover';
  onVisibleChange?(visible: boolean): void;
  children: TriggerElement;
}

export function MediaPreviewPopover({
  type,
  src,
  label,
  disabled,
  trigger = 'click',
  onVisibleChange,
  children,
}: MediaPreviewPopoverProps) {
  const className = useBlockClass('preview-preview');
  const [open, setOpen] = useState(false);
  // An effect event calls the newest callback without being a dependency, so a host that passes a
  // new function on each render isn't told false and then true again.
  const report = useEffectEvent((visible: boolean) => onVisibleChange?.(visible));
  // The clean-up also runs when an open preview is removed, so hosts that count open previews stay right.
  useEffect(() => {
    if (!open) return;
    report(true);
    return () => report(false);
  }, [open]);

  // The `key` builds the content anew when `src` changes, which the audio player needs to drop its
  // old source.
  const content = (
    <div key={src} data-drag-ignore="true">
      {type.includes('image') && <MediaImage src={src} alt={label} loadingNode={<LoadingIcon />} />}
      {type.includes('video') && <VideoPreview src={src} />}
      {type.includes('audio') && <AudioPreview src={src} mime={type} title={label} />}
    </div>
  );
  return (
    <Popover
      trigger={trigger}
      placement="top"
      className={className}
      ariaLabel={label}
      disabled={disabled}
      open={open}
      onOpenChange={(next) => setOpen(next && !disabled)}
      content={content}
    >
      {children}
    </Popover>
  );
}
