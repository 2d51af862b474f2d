/*
 * Models one submitted command and what it returned. The variant field of each content type tells
 * the union's members apart, so code that switches on it gets the matching fields. Most fields are
 * ready-made labels, which leaves the formatting to whoever builds the record.
 */
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import type { ReactNode } from 'react';

export interface TextContent {
  variant: 'text';
  text: string;
  format?: 'markdown' | 'plain';
}

export interface HelpContent {
  variant: 'command-help';
  sections: readonly {
    key: string;
    label: string;
    items: readonly { key: string; name: string; description?: string }[];
  }[];
}

/**
 * Only id and title are certain; a view has to cope without any of the other fields, including the
 * URI.
 */
export interface SearchItem {
  id: string;
  title: string;
  uri?: string;
  metaLabel?: string;
  typeLabel?: string;
  levelLabel?: string;
  scoreLabel?: string;
  scoreDetails?: ReactNode;
  preview?: string;
  content?: string;
  tags?: readonly string[];
}

export interface SearchListContent {
  variant: 'search-list';
  summary?: ReactNode;
  items: readonly SearchItem[];
}

export interface TreeItem {
  id: string;
  title: string;
  uri?: string;
  metaLabel?: string;
  detailRows?: readonly { label: string; value: string }[];
}

export interface ResourceTreeContent {
  variant: 'resource-tree';
  title?: string;
  items: readonly TreeItem[];
}

export interface ResourcePreviewContent {
  variant: 'resource-preview';
  title?: string;
  uri?: string;
  /** Where the link leads, if not to `uri`. */
  navigationUri?: string;
  meta?: readonly string[];
  description?: string;
  content: string;
}

export interface StatusContent {
  variant: 'status';
  title?: string;
  rows: readonly { label: string; value: ReactNode; variant?: 'inline' | 'pre' }[];
}

export interface LinkLine {
  label: string;
  uri: string;
}

/**
 * A line is either a link or anything React can render, and no variant field separates the two;
 * isLinkLine does.
 */
export type WriteLine = LinkLine | ReactNode;

interface WriteResultContent {
  variant: 'write-result';
  title?: string;
  lines: readonly WriteLine[];
}

export type CommandContent =
  | TextContent
  | HelpContent
  | SearchListContent
  | ResourceTreeContent
  | ResourcePreviewContent
  | StatusContent
  | WriteResultContent;

export type RecordStatus = 'pending' | 'success' | 'error' | 'cancelled';

/** One submitted line and its outcome. */
export interface ConsoleCommandRecord {
  id: string;
  command: string;
  status: RecordStatus;
  createdAtMs?: number;
  /** A ready-made time text, shown when there is no valid `createdAtMs`. */
  createdAt?: string;
  content?: CommandContent;
  /** Shown below the content. */
  footnote?: string;
  tasks?: readonly TaskSnapshot[];
}

export const isLinkLine = (line: WriteLine): line is LinkLine =>
  typeof line === 'object' && line !== null && 'uri' in line && 'label' in line;
