import { createContext, type ReactNode, useContext } from 'react';
import type { LocalUploadTranslate } from './local-upload-texts';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

interface ItemIconProps {
  kind: LocalUploadResourceItem['kind'];
  isError: boolean;
  className: string;
}

/** The props of `LocalUploadForm` that its parts read. */
export interface LocalUploadPresentation {
  maxResourceCount: number;
  translate: LocalUploadTranslate;
  /** Replaces the Chinese text of the item counter. */
  countFallback?: string;
  /** Replaces the Chinese text that lists the supported formats. */
  supportedFormatsFallback?: string;
  renderItemIcon?(props: ItemIconProps): ReactNode;
  renderDeleteIcon?(className: string): ReactNode;
}

export const LocalUploadPresentationContext = createContext<LocalUploadPresentation | undefined>(undefined);

export function useLocalUploadPresentation(): LocalUploadPresentation {
  const presentation = useContext(LocalUploadPresentationContext);
  if (!presentation) throw new Error('Local upload presentation requires LocalUploadForm');
  return presentation;
}
