/*
 * Draws a long text as a small labelled button and shows the text itself in a modal on click.
 * Tooltip and title come from the callbacks in the settings where these are given, and from
 * standard texts otherwise. When the text exceeds the preview length, the modal shows just its
 * beginning, and the footer tells how much is left and offers the whole text as a download.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import { NodeViewWrapper } from '@tiptap/react';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { saveBlob } from '@ui-base/files/save-blob';
import { classNames } from '@ui-base/text/class-names';
import { Modal } from 'antd';
import { useState } from 'react';
import { DownloadIcon } from '../sender-icons';
import { type LongTextSettings, longTextLabel } from './long-text-settings';

interface LongTextTagViewProps {
  content: string;
  label: string;
  settings: LongTextSettings;
}

export function LongTextTagView({ content, label, settings }: LongTextTagViewProps) {
  const t = useAgenticTranslation('longTextTag');
  const block = useBlockClass('sender-rich-text-area-extension-long-text-tag-slot--long-text-tag');
  const [open, setOpen] = useState(false);
  useEscapeLayer(open);
  const { maxLength, previewLength } = settings;
  // A label stored on the node wins, and an empty one is derived from the content.
  const shownLabel = label || longTextLabel(content, settings);
  // A preview length of 0 or less turns the limit off. With 5000, a text of 5200 characters gives
  // 200, while one of 4000 gives -1000, which counts as nothing left over.
  const restCount = previewLength > 0 ? content.length - previewLength : 0;
  // Saves the full `content`, not the shortened preview.
  const download = () => saveBlob(new Blob([content], { type: 'text/plain;charset=utf-8' }), 'long-text.txt');

  // This is false when nothing is cut off. The modal then gets `null`, which makes antd leave out
  // the footer with its default buttons.
  const overflow = restCount > 0 && (
    <div className={`${block}-overflow`}>
      <span className={`${block}-overflow-tip`}>{t('overflowTip', { previewLength, restCount })}</span>
      <span className={`${block}-overflow-actions`}>
        <Button
          size="small"
          aria-label={t('download')}
          className={`${block}-download-btn`}
          onClick={download}
        >
          <DownloadIcon />
        </Button>
      </span>
    </div>
  );

  return (
    <NodeViewWrapper as="span" contentEditable={false} data-drag-handle className={`${block}-wrapper`}>
      <Tooltip
        content={settings.getTooltip?.(content, maxLength) ?? t('tooltip', { maxLength })}
        disabled={open}
      >
        <button type="button" className={block} onClick={() => setOpen(true)}>
          <span className={`${block}-icon`}>“</span>
          <span className={`${block}-label`}>{shownLabel}</span>
        </button>
      </Tooltip>
      <Modal
        open={open}
        width={760}
        destroyOnHidden
        className={classNames(`${block}-modal`, settings.modalClassName)}
        title={(settings.getModalTitle?.(content) ?? collapseWhiteSpace(content)) || shownLabel}
        footer={overflow || null}
        onCancel={() => setOpen(false)}
      >
        <pre className={`${block}-content`}>
          {restCount > 0 ? `${content.slice(0, previewLength)}…` : content}
        </pre>
      </Modal>
    </NodeViewWrapper>
  );
}
