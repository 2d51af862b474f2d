import { useBlockClass } from '@agent-ui/chat/block-class';
import { CloseBadgeIcon } from '@agent-ui/chat/media/media-icons';
import { MediaTag } from '@agent-ui/chat/media/media-tag';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { createTagNode, textAttribute } from './tag-node';

const value = textAttribute('value', 'data-value');
const tips = textAttribute('tips', 'data-tips');
const optionalLabel = textAttribute('label', 'data-label', null);

export const MediaTagSlot = createTagNode({
  name: 'mediaTagSlot',
  element: 'mediaTag-slot',
  attributes: {
    value,
    label: optionalLabel,
    tagType: textAttribute('tagType', 'data-tag-type', null),
    src: textAttribute('src', 'data-src', null),
  },
  view: MediaTagView,
  draggable: true,
});

export const ModeTagSlot = createTagNode({
  name: 'modeTagSlot',
  element: 'modeTag-slot',
  attributes: { value, label: optionalLabel, tips },
  view: ModeTagView,
  isCustomSlot: false,
});

export const SkillTagSlot = createTagNode({
  name: 'skillTagSlot',
  element: 'skill-tag-slot',
  attributes: { value, label: textAttribute('label', 'data-label'), tips },
  view: SkillTagView,
});

function MediaTagView({ node: { attrs } }: ReactNodeViewProps) {
  const className = useBlockClass('sender-rich-text-area-extension--media-tag-slot-wrapper');
  return (
    <NodeViewWrapper as="span" contentEditable={false} draggable data-drag-handle className={className}>
      <MediaTag key={attrs.value} label={attrs.label} tagType={attrs.tagType} src={attrs.src ?? undefined} />
    </NodeViewWrapper>
  );
}

function ModeTagView({ node: { attrs }, editor, deleteNode }: ReactNodeViewProps) {
  const t = useAgenticTranslation('modeSelect');
  const block = useBlockClass('sender-rich-text-area-extension--mode-tag-slot');
  const remove = () => {
    if (!editor.isEditable) return;
    deleteNode();
    editor.commands.focus();
  };
  return (
    <NodeViewWrapper as="span" contentEditable={false} className={`${block}-wrapper`}>
      <Tooltip content={attrs.tips}>
        <span>{attrs.label}</span>
      </Tooltip>
      <button
        type="button"
        tabIndex={-1}
        aria-label={t('remove')}
        className={`${block}-remove`}
        onClick={remove}
      >
        <CloseBadgeIcon width={12} height={12} />
      </button>
    </NodeViewWrapper>
  );
}

function SkillTagView({ node: { attrs } }: ReactNodeViewProps) {
  const block = useBlockClass('sender-rich-text-area-extension-skill-slot--skill-tag');
  return (
    <NodeViewWrapper as="span" contentEditable={false} className={`${block}-slot-wrapper`}>
      <Tooltip content={attrs.tips}>
        <span className={block}>/ {attrs.label}</span>
      </Tooltip>
    </NodeViewWrapper>
  );
}
