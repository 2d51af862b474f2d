import './connection-forms.css';
import { Alert } from 'antd';
import type { ActionOutcome } from '../action-outcome';

/** Stands in a form or below a list until the next action. */
export const ResultAlert = ({ ok, text }: ActionOutcome) => (
  <div className="kx-result">
    <Alert type={ok ? 'success' : 'error'} title={text} showIcon />
  </div>
);
