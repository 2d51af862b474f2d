/*
 * Defines two inline tags, one for a mode and one for a skill, that show a label with a tooltip.
 * The mode tag also has a button that deletes its node, while the skill tag just displays its
 * attributes.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { CloseBadgeIcon } from '@agent-ui/chat/media/media-icons';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { createTagNode, textAttribute } from './tag-node';

/**
 * Both nodes share this descriptor and the next one, which hold no state of a particular node.
 */
const value = textAttribute('value', 'data-value');
const tips = textAttribute('tips', 'data-tips');

/**
 * With `isCustomSlot` off, the node lacks that attribute, so `valueToFragment` puts no separator
 * character between this tag and its neighbour.
 */
export const ModeTagSlot = createTagNode({
  name: 'modeTagSlot',
  element: 'modeTag-slot',
  attributes: { value, label: textAttribute('label', 'data-label', null), tips },
  view: ModeTagView,
  isCustomSlot: false,
});

export const SkillTagSlot = createTagNode({
  name: 'skillTagSlot',
  element: 'skill-tag-slot',
  attributes: { value, label: textAttribute('label', 'data-label'), tips },
  view: SkillTagView,
});

function ModeTagView({ node: { attrs }, editor, deleteNode }: ReactNodeViewProps) {
  const t = useAgenticTranslation('modeSelect');
  const block = useBlockClass('sender-rich-text-area-extension--mode-tag-slot');
  const remove = () => {
    // The button is rendered in a read-only editor too, so the check has to happen on the click.
    if (!editor.isEditable) return;
    deleteNode();
    // The clicked button disappears with the node, so the focus goes back to the editor.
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
