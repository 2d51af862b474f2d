import { useBlockClass } from '@agent-ui/chat/block-class';
import { MediaTag } from '@agent-ui/chat/media/media-tag';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { createTagNode, textAttribute } from './tag-node';

/**
 * The tag for an attached file. Pass it in the editor's `extensions`: it brings the image converters, which
 * most hosts don't need.
 */
export const MediaTagSlot = createTagNode({
  name: 'mediaTagSlot',
  element: 'mediaTag-slot',
  attributes: {
    value: textAttribute('value', 'data-value'),
    label: textAttribute('label', 'data-label', null),
    tagType: textAttribute('tagType', 'data-tag-type', null),
    src: textAttribute('src', 'data-src', null),
  },
  view: MediaTagView,
  draggable: true,
});

function MediaTagView({ node: { attrs } }: ReactNodeViewProps) {
  const className = useBlockClass('sender-rich-text-area-extension--media-tag-slot-wrapper');
  return (
    <NodeViewWrapper as="span" contentEditable={false} draggable data-drag-handle className={className}>
      <MediaTag key={attrs.value} label={attrs.label} tagType={attrs.tagType} src={attrs.src ?? undefined} />
    </NodeViewWrapper>
  );
}
