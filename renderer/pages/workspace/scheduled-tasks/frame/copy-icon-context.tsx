import { CheckIcon, CopyIcon } from '@renderer/components/icons/line-icons';
import { type ComponentType, createContext } from 'react';

export type CopyStateIcon = ComponentType<{ copied: boolean }>;

/** The icon of the page's copy buttons. */
export const CopyIconContext = createContext<CopyStateIcon>(({ copied }) =>
  copied ? <CheckIcon /> : <CopyIcon />,
);
