/*
 * Renders an inline tag with a label and, when a tag type is given, the matching thumbnail or icon
 * in front. Other span attributes pass straight to the outer element.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import type { MediaTagType } from './file-types';
import { MediaTagIcon, type MediaTagIconProps } from './media-tag-icon';

export interface MediaTagProps extends ComponentProps<'span'> {
  label?: ReactNode;
  tagType?: MediaTagType;
  src?: string;
  textStyle?: CSSProperties;
  /**
   * Spread after `tagType` and `src`, so it can override both.
   */
  mediaIconProps?: MediaTagIconProps;
}

const MODIFIERS: Partial<Record<MediaTagType, string>> = {
  video: 'videoTag',
  image: 'imageTag',
  audio: 'voiceTag',
};

export function MediaTag({
  label,
  tagType,
  src,
  textStyle,
  mediaIconProps,
  className,
  ...span
}: MediaTagProps) {
  const block = useBlockClass('mediaTag');
  // PDFs and plain files have no modifier, so no variant class is added.
  const modifier = tagType && MODIFIERS[tagType];
  return (
    <span {...span} className={classNames(block, modifier && `${block}-${modifier}`, className)}>
      {tagType && <MediaTagIcon type={tagType} src={src} {...mediaIconProps} />}
      <span className={`${block}-label`} style={textStyle}>
        {label}
      </span>
    </span>
  );
}
