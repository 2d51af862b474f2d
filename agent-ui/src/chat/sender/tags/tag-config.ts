import type { Editor } from '@tiptap/core';
import type { Slice } from '@tiptap/pm/model';
import type { ReactNode } from 'react';

export interface LinkTagParser {
  key: string;
  test: RegExp | ((url: string) => boolean);
  /** Replaces the standard link chip. */
  render?(link: { src: string }): ReactNode;
}

export interface LongTextPasteInfo {
  content: string;
  maxLength: number;
  label: string;
  event: ClipboardEvent;
  slice: Slice;
  editor: Editor;
  insertLongTextTag(attributes?: { content?: string; label?: string; extra?: unknown }): void;
}

export interface LongTextPasteConfig {
  /** Pasted text that is longer than this becomes a tag. */
  maxLength?: number;
  previewLength?: number;
  summaryLength?: number;
  getLabel?(text: string): string;
  getModalTitle?(text: string): ReactNode;
  getTooltip?(text: string, maxLength: number): ReactNode;
  modalClassName?: string;
  /** Return true to handle the paste yourself. */
  onLongTextPaste?(info: LongTextPasteInfo): boolean | undefined;
}

export interface TagConfigs {
  /** Turns typed and pasted URLs into link tags. */
  linkTagConfig?: boolean | { parsers?: LinkTagParser[] };
  /** Turns a long pasted text into one tag. */
  longTextPasteConfig?: boolean | LongTextPasteConfig;
}

export interface SelectSlotOption {
  label: string;
  value?: string;
}
