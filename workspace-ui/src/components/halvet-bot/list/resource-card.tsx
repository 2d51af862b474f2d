import './resource-card.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { useTextTruncation } from '@ui-base/text/use-text-truncation';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { DocumentIcon, LinkIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import type { CSSProperties, ReactNode } from 'react';
import { useBotTexts } from '../texts/halvet-bot-texts';

export interface ResourceCardProps {
  title?: ReactNode;
  type?: 'file' | 'link' | 'pdf';
  url?: string;
  /** Replaces the icon of the type. */
  icon?: ReactNode;
  className?: string;
  style?: CSSProperties;
  closable?: boolean;
  previewEnabled?: boolean;
  previewTip?: ReactNode;
  /** Without it, the preview is a link to `url`. */
  onPreview?(): void;
  onClose?(): void;
}

const ICON_SIZE = 20;

/** A file or link attached to a message. */
export function ResourceCard(props: ResourceCardProps) {
  const { title, type = 'file', previewEnabled, previewTip } = props;
  const texts = useBotTexts();
  const { ref, truncated } = useTextTruncation(title);
  return (
    <div className={classNames('kx-resource-card', props.className)} style={props.style}>
      <PreviewTarget card={props}>
        {props.icon ?? iconOfType(type)}
        <span className="kx-resource-card__text">
          <Tooltip content={truncated && typeof title === 'string' && title}>
            <span ref={ref} className="kx-resource-card__title">
              {title}
            </span>
          </Tooltip>
          <span className="kx-resource-card__meta">
            {type.toUpperCase()}
            {previewEnabled && previewTip && <span>{previewTip}</span>}
          </span>
        </span>
      </PreviewTarget>
      {props.closable && (
        <Button
          variant="text"
          size="small"
          className="kx-resource-card__close"
          aria-label={texts.removeAttachment}
          onClick={props.onClose}
        >
          <RemoveIcon width={12} height={12} aria-hidden="true" />
        </Button>
      )}
    </div>
  );
}

function PreviewTarget({ card, children }: { card: ResourceCardProps; children: ReactNode }) {
  const { url, type, previewEnabled, onPreview } = card;
  const className = 'kx-resource-card__body';
  if (!previewEnabled || !(onPreview || url)) return <div className={className}>{children}</div>;
  return onPreview ? (
    <button type="button" className={className} onClick={onPreview}>
      {children}
    </button>
  ) : (
    <a
      className={className}
      href={url}
      target={type === 'link' ? '_blank' : '_self'}
      rel="noopener noreferrer"
    >
      {children}
    </a>
  );
}

function iconOfType(type: ResourceCardProps['type']): ReactNode {
  if (type === 'pdf') return FileTypeIcon('document.pdf', { size: ICON_SIZE });
  const Icon = type === 'link' ? LinkIcon : DocumentIcon;
  return <Icon width={ICON_SIZE} height={ICON_SIZE} />;
}
