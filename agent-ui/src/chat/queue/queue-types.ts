import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import type { UploadFileRecord } from '../upload/upload-types';

export interface QueuedMessage {
  id: string;
  text?: string;
  attachments?: UploadFileRecord[];
  /** The entry takes no action and can't be moved. */
  disabled?: boolean;
}

export interface QueueOperations {
  immediatelySend(id: string): void;
  edit(id: string): void;
  delete(id: string): void;
  move(id: string, toIndex: number): void;
}

interface QueueRenderContext extends QueueOperations {
  items: QueuedMessage[];
  disabled: boolean;
  editingId: string | undefined;
  itemsNode: ReactNode;
}

export interface QueueItemContext {
  item: QueuedMessage;
  index: number;
  disabled: boolean;
  isEditing: boolean;
  isDragging: boolean;
  draggable: boolean;
  itemProps: ComponentProps<'div'>;
  dragHandleProps: ComponentProps<'button'>;
  /** Each action is present only when the queue has its callback. */
  onImmediatelySend?(): void;
  onEdit?(): void;
  onDelete?(): void;
}

export interface SendMessageQueueProps {
  items: QueuedMessage[];
  /** The entry that is being edited in the Sender. */
  editingId?: string;
  disabled?: boolean;
  draggable?: boolean;
  onImmediatelySend?(item: QueuedMessage, index: number): void;
  onEdit?(item: QueuedMessage, index: number): void;
  onDelete?(item: QueuedMessage, index: number): void;
  /** Receives the whole list in its new order. Without it, rows can't be dragged. */
  onReorder?(items: QueuedMessage[]): void;
  render?(context: QueueRenderContext): ReactNode;
  renderItem?(context: QueueItemContext): ReactNode;
  className?: string;
  style?: CSSProperties;
}
