import './steps.css';
import type { ReactNode } from 'react';

export const StepHeader = ({ title, note }: { title: string; note: ReactNode }) => (
  <header className="kx-step-header">
    <h1>{title}</h1>
    <div>{note}</div>
  </header>
);
