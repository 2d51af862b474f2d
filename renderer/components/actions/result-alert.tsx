import './result-alert.css';
import type { ActionOutcome } from '@renderer/state/action-outcome';
import { Alert } from 'antd';

const showWhole = (alert: HTMLElement | null) => alert?.scrollIntoView?.({ block: 'nearest' });

/** Shows an action's outcome inline, in a form or below a list. */
export const ResultAlert = ({ ok, text }: ActionOutcome) => (
  <div className="kx-result" ref={showWhole}>
    <Alert type={ok ? 'success' : 'error'} title={text} showIcon />
  </div>
);
