import { classNames } from '@ui-base/text/class-names';
import type { ReactNode } from 'react';
import { CheckIcon, CopyIcon, DownloadIcon, MinusIcon, PlusIcon, ResetIcon } from '../../chat-icons';
import { HeaderActions } from '../elements/header-actions';
import { useMarkdownRenderContext } from '../render-context';
import {
  MermaidActionKey,
  type MermaidFeatures,
  type MermaidOptions,
  type MermaidRenderType,
} from '../slot-types';
import { type DiagramView, INITIAL_VIEW, MAX_ZOOM, MIN_ZOOM, zoomedBy } from './diagram-view';

interface DiagramHeaderProps {
  features: MermaidFeatures;
  actions: MermaidOptions['actions'];
  renderType: MermaidRenderType;
  view: DiagramView;
  hasPicture: boolean;
  copied: boolean;
  onRenderTypeChange(type: MermaidRenderType): void;
  onViewChange(view: DiagramView): void;
  onDownload(): void;
  onCopy(): void;
}

const BUTTON_STEP = 0.2;

export function DiagramHeader(props: DiagramHeaderProps) {
  const { features, renderType, view, hasPicture, copied, onViewChange } = props;
  const { prefix, translate } = useMarkdownRenderContext();
  const { ZoomOut, ZoomReset, ZoomIn, Download, Copy } = MermaidActionKey;
  const diagramKeys = [
    ...(features.zoom ? [ZoomOut, ZoomReset, ZoomIn] : []),
    ...(features.download ? [Download] : []),
  ];
  const sourceKeys = features.copy ? [Copy] : [];
  const buttons = {
    [ZoomOut]: (
      <Action
        title={translate.mermaidZoomOutTitle}
        disabled={!hasPicture || view.zoom <= MIN_ZOOM}
        onClick={() => onViewChange(zoomedBy(view, -BUTTON_STEP))}
      >
        <MinusIcon />
      </Action>
    ),
    [ZoomReset]: (
      <Action
        title={translate.mermaidZoomResetTitle}
        value={`${Math.round(view.zoom * 100)}%`}
        modifiers={['reset']}
        disabled={!hasPicture}
        onClick={() => onViewChange(INITIAL_VIEW)}
      >
        <ResetIcon width={15} height={15} />
      </Action>
    ),
    [ZoomIn]: (
      <Action
        title={translate.mermaidZoomInTitle}
        disabled={!hasPicture || view.zoom >= MAX_ZOOM}
        onClick={() => onViewChange(zoomedBy(view, BUTTON_STEP))}
      >
        <PlusIcon />
      </Action>
    ),
    [Download]: (
      <Action title={translate.mermaidDownloadTitle} disabled={!hasPicture} onClick={props.onDownload}>
        <DownloadIcon />
      </Action>
    ),
    [Copy]: (
      <Action
        title={copied ? translate.mermaidCopiedTitle : translate.mermaidCopyTitle}
        modifiers={copied ? ['icon', 'copied'] : ['icon']}
        onClick={props.onCopy}
      >
        {copied ? <CheckIcon /> : <CopyIcon />}
      </Action>
    ),
  };
  const titles = { diagram: translate.mermaidDiagramTitle, source: translate.mermaidSourceTitle };
  const tab = `${prefix}__mermaid-switch-item`;

  return (
    <div className={`${prefix}__mermaid-header`} data-copy-skip="">
      {features.source ? (
        <div
          role="tablist"
          aria-label={`${titles.diagram} / ${titles.source}`}
          className={`${prefix}__mermaid-switch`}
        >
          {(['diagram', 'source'] as const).map((type) => (
            <button
              key={type}
              type="button"
              role="tab"
              aria-selected={type === renderType}
              className={classNames(tab, type === renderType && `${tab}--active`)}
              onClick={() => type !== renderType && props.onRenderTypeChange(type)}
            >
              {titles[type]}
            </button>
          ))}
        </div>
      ) : (
        <span className={`${prefix}__mermaid-title`}>{titles.diagram}</span>
      )}
      <div className={`${prefix}__mermaid-actions`}>
        <HeaderActions
          keys={renderType === 'source' ? sourceKeys : diagramKeys}
          buttons={buttons}
          actions={props.actions}
        />
      </div>
    </div>
  );
}

interface ActionProps {
  title: string;
  /** Shown after the icon, and part of the button's name. */
  value?: string;
  modifiers?: string[];
  disabled?: boolean;
  children: ReactNode;
  onClick(): void;
}

function Action({ title, value, modifiers = ['icon'], disabled, children, onClick }: ActionProps) {
  const action = `${useMarkdownRenderContext().prefix}__mermaid-action`;
  const className = classNames(action, ...modifiers.map((modifier) => `${action}--${modifier}`));
  return (
    <button
      type="button"
      className={className}
      title={title}
      aria-label={value ? `${title} ${value}` : title}
      disabled={disabled}
      onClick={onClick}
    >
      {children}
      {value}
    </button>
  );
}
