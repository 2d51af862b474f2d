import './preview-layers.css';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { LongWaitContext, PreviewLoadingState } from '../states/state-views';

/** How far the content of a layer has come. */
export type ProbeStatus = 'pending' | 'ready' | 'confirm' | 'failed';

export interface LayerRole {
  /** The layer is visible and shows what was asked for, so the panel takes its view modes and events. */
  reports: boolean;
  /** Given to the hidden layer only. */
  onProbeStatus?(status: ProbeStatus): void;
}

interface PreviewLayersProps {
  identity: string;
  /** False for content that can be shown at once. */
  needsLoad: boolean;
  children(role: LayerRole): ReactNode;
}

/** A switch that is waiting for the content of `identity`. */
interface Switch {
  identity: string;
  status: ProbeStatus;
  /** `overlay` is the time for which a shown overlay must stay; `overdue` follows it. */
  phase: 'grace' | 'overlay' | 'overdue';
}

const GRACE_MS = 150;
const MIN_OVERLAY_MS = 250;

/** Keeps the old content on screen while the new one gets ready in a hidden layer of the same size. */
export function PreviewLayers({ identity, needsLoad, children }: PreviewLayersProps) {
  const [visible, setVisible] = useState(identity);
  const [next, setNext] = useState<Switch>({ identity, status: 'pending', phase: 'grace' });
  const isSwitching = visible !== identity;
  if (next.identity !== identity) setNext({ identity, status: 'pending', phase: 'grace' });
  else if (isSwitching && (!needsLoad || mayCommit(next))) setVisible(identity);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each identity gets its own timers
  useEffect(() => {
    if (!isSwitching) return;
    const enter = (phase: Switch['phase'], delayMs: number) =>
      setTimeout(() => setNext((last) => ({ ...last, phase })), delayMs);
    const timers = [enter('overlay', GRACE_MS), enter('overdue', GRACE_MS + MIN_OVERLAY_MS)];
    return () => timers.forEach(clearTimeout);
  }, [isSwitching, identity]);

  const onProbeStatus = (status: ProbeStatus) =>
    setNext((last) => (last.identity === identity && last.status !== status ? { ...last, status } : last));

  return (
    <div className="kx-file-preview__layers">
      {(isSwitching ? [visible, identity] : [identity]).map((key) => (
        <Layer
          key={key}
          isCurrent={key === identity}
          isHidden={key !== visible}
          render={children}
          onProbeStatus={onProbeStatus}
        />
      ))}
      {isSwitching && next.phase !== 'grace' && (
        <div className="kx-file-preview__layers-loading">
          <LongWaitContext value={true}>
            <PreviewLoadingState />
          </LongWaitContext>
        </div>
      )}
    </div>
  );
}

const mayCommit = ({ status, phase }: Switch): boolean =>
  status === 'ready' ? phase !== 'overlay' : status !== 'pending';

interface LayerProps {
  isCurrent: boolean;
  isHidden: boolean;
  render: PreviewLayersProps['children'];
  onProbeStatus(status: ProbeStatus): void;
}

/** A layer that is no longer current goes on rendering what it showed last. */
function Layer({ isCurrent, isHidden, render, onProbeStatus }: LayerProps) {
  const lastRender = useRef(render);
  useLayoutEffect(() => {
    if (isCurrent) lastRender.current = render;
  });
  const role = { reports: isCurrent && !isHidden, onProbeStatus: isHidden ? onProbeStatus : undefined };
  return (
    <div
      className={classNames('kx-file-preview__layer', isHidden && 'kx-file-preview__layer--hidden')}
      data-kx-preview-layer={isCurrent ? 'current' : 'stale'}
      aria-hidden={isHidden || undefined}
      inert={!role.reports}
    >
      {(isCurrent ? render : lastRender.current)(role)}
    </div>
  );
}
