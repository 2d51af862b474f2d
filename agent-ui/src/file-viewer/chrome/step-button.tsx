import './step-button.css';
import { Button } from '@ui-base/controls/primitives/button';
import type { ReactNode } from 'react';

interface StepButtonProps {
  /** Absent at the end of the list. */
  onStep: (() => void) | undefined;
  children: ReactNode;
}

/** A previous or next button. It is never `disabled`, which would drop the keyboard focus at the last step. */
export function StepButton({ onStep, children }: StepButtonProps) {
  return (
    <Button size="small" className="kx-step-button" aria-disabled={!onStep} onClick={onStep}>
      {children}
    </Button>
  );
}
