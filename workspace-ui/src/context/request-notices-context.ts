import type { UiLocale } from '@ui-base/language/ui-language';
import type { ReportFailure } from '@workspace-ui/client/scoped/failure-reporting';
import type { FailureStore } from '@workspace-ui/client/scoped/failure-store';
import { createContext } from 'react';
import type { NoticeData } from './notice-data';

export interface RegisteredNotice {
  id: string;
  notice: NoticeData;
  onDismiss(): void;
}

/** The context that a notice region provides to its children. */
export interface RequestNoticesRegion {
  /** False while the region is hidden: its notices wait. */
  active: boolean;
  /** The element that the region's notices render into, once mounted. */
  container: HTMLElement | null;
  locale: UiLocale;
  /** The dialog that the region belongs to. */
  modal?: string;
  errors: FailureStore;
  /** The stores of the open dialogs, the latest last. */
  modals: Map<string, FailureStore>;
  /** Shows a failure in the dialog opened last, else in the region itself. */
  publish: ReportFailure;
  /** Dismisses every failure with this error. */
  dismiss(error: unknown): void;
  registerNotice(notice: RegisteredNotice): void;
  unregisterNotice(id: string): void;
}

export const RequestNoticesContext = createContext<RequestNoticesRegion | undefined>(undefined);
