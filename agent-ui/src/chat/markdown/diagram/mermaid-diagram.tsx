/*
 * Shows a Mermaid diagram, or its source, with a header for switching, zooming, copying and
 * downloading. An effect hands the code and settings to a `DiagramRenderer` that lives as long as
 * the component, and the renderer's state comes back through `useObservable`. That state decides
 * between the picture, an error above the source, and a preview of the source until a first
 * picture exists. The view is held here because header, drawing area and renderer all change it.
 */
import './diagram.css';
import { useCopy } from '@ui-base/copying/use-copy';
import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { useEffect, useRef, useState } from 'react';
import { MermaidFallback } from '../elements/fallbacks';
import { useEqualValue } from '../render/use-stable-props';
import { useMarkdownRenderContext } from '../render-context';
import type { MermaidProps } from '../slot-types';
import { DiagramArea } from './diagram-area';
import { DiagramHeader } from './diagram-header';
import { DiagramRenderer } from './diagram-renderer';
import { INITIAL_VIEW } from './diagram-view';
import { exportMermaidPng } from './export-png';

const COPIED_MS = 1500;

export function MermaidDiagram(props: MermaidProps) {
  // Without a stream status the code counts as complete, so it is rendered without throttling and
  // invalid syntax is reported at once.
  const { code, streamStatus = 'done', options = {} } = props;
  const { throttleMs = 100 } = options;
  const { prefix, mode, translate } = useMarkdownRenderContext();
  const features = { source: true, zoom: true, download: true, copy: true, ...options.features };
  const [chosenType, setChosenType] = useState(options.defaultRenderType ?? 'diagram');
  // With the source feature off there is no way back from the source, so the diagram is shown
  // whatever type was chosen.
  const renderType = features.source ? chosenType : 'diagram';
  const [view, setView] = useState(INITIAL_VIEW);
  const [downloadFailed, setDownloadFailed] = useState(false);
  const { copied, copy } = useCopy(COPIED_MS);
  const content = useRef<HTMLDivElement>(null);

  const onError = useStableCallback((error: unknown, source: string) => props.onRenderError?.(error, source));
  // Created once, so the renderer keeps the listener from the first render; `onError` has to reach
  // the current props by itself.
  const [renderer] = useState(() => new DiagramRenderer({ onError, onReplace: () => setView(INITIAL_VIEW) }));
  // The literal is a new object on each render, but the renderer compares configs by identity.
  // Unless equal values keep their identity, each changed request would count as another diagram,
  // dropping the picture and resetting the view. A theme in `options.config` wins over the one
  // derived from the mode.
  const config = useEqualValue({ theme: mode === 'dark' ? 'dark' : 'neutral', ...options.config });
  const visible = renderType === 'diagram';
  useEffect(
    () => renderer.request({ code, config, streamStatus, visible, throttleMs }),
    [renderer, code, config, streamStatus, visible, throttleMs],
  );
  // Kept apart from the effect above: as its cleanup, `stop` would discard the render under way
  // with every piece of code that streams in.
  useEffect(() => () => renderer.stop(), [renderer]);
  const { result, failed, pending } = useObservable(renderer.state);

  const download = async () => {
    const svg = content.current?.querySelector('svg');
    if (!svg) return;
    setDownloadFailed(false);
    // Both handlers go to a single `then`, so an error thrown by `onDownload` isn't shown as a
    // failed download.
    await exportMermaidPng(svg).then(
      () => props.onDownload?.(code, 'png'),
      () => setDownloadFailed(true),
    );
  };

  const source = <MermaidFallback code={code} />;
  const status = pending && (
    <div role="status" className={`${prefix}__mermaid-status`} data-copy-skip="">
      {translate.mermaidUpdatingText}
    </div>
  );
  return (
    <div className={classNames(`${prefix}__mermaid-shell`, props.className)} data-copy-text={code}>
      <DiagramHeader
        features={features}
        actions={options.actions}
        renderType={renderType}
        view={view}
        hasPicture={result !== undefined}
        copied={copied}
        onRenderTypeChange={(type) => {
          setChosenType(type);
          props.onRenderTypeChange?.(type, code);
        }}
        onViewChange={setView}
        onDownload={download}
        onCopy={async () => {
          if (await copy(code)) props.onCopyCode?.(code, 'mermaid');
        }}
      />
      {downloadFailed && (
        <div role="alert" className={`${prefix}__mermaid-download-error`}>
          {translate.mermaidDownloadErrorText}
        </div>
      )}
      {!visible && source}
      {visible && failed && (
        <div role="alert" className={`${prefix}__mermaid-error`}>
          <div className={`${prefix}__mermaid-error-message`}>{translate.mermaidErrorText}</div>
          {source}
        </div>
      )}
      {visible && result && (
        <DiagramArea
          result={result}
          code={code}
          pending={pending}
          interactive={features.zoom}
          remoteImages={options.remoteImages ?? true}
          view={view}
          contentRef={content}
          onViewChange={setView}
          onFollowLink={props.onFollowLink}
        >
          {status}
        </DiagramArea>
      )}
      {visible && !failed && !result && (
        <div className={`${prefix}__mermaid-source-preview`} aria-busy={pending}>
          {source}
          {status}
        </div>
      )}
    </div>
  );
}
