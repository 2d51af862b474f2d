/*
 * A small text button that is disabled and marked busy while its action runs, so it can't be
 * clicked twice. The handler gets no click event.
 */
import { Button } from 'antd';
import type { ReactNode } from 'react';

interface SmallTextButtonProps {
  isBusy?: boolean;
  children: ReactNode;
  onClick(): void;
}

export const SmallTextButton = ({ isBusy = false, children, onClick }: SmallTextButtonProps) => (
  <Button
    size="small"
    type="text"
    loading={isBusy}
    disabled={isBusy}
    aria-busy={isBusy}
    onClick={() => onClick()}
  >
    {children}
  </Button>
);
