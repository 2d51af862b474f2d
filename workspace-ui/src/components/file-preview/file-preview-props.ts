/*
 * Declares what a host may pass to the preview panel; children are left out of the inherited
 * attributes because the content comes from the tabs alone.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import type { HTMLAttributes, Ref } from 'react';
import type { FilePreviewHandle, PreviewSlots, PreviewTab, PreviewToolbarOptions } from './model/preview-tab';
import type { PreviewLabels } from './model/preview-texts';

/** Other attributes go to the panel's root element. */
export interface FilePreviewProps extends Omit<HTMLAttributes<HTMLDivElement>, 'children'> {
  /** At least one. */
  tabs: readonly PreviewTab[];
  activeKey?: string;
  defaultActiveKey?: string;
  toolbar?: PreviewToolbarOptions;
  locale?: UiLocale;
  labels?: PreviewLabels;
  /**
   * The one slot for the panel as a whole, shown when rendering the panel throws.
   */
  slots?: Pick<PreviewSlots, 'errorFallback'>;
  onActiveKeyChange?(key: string): void;
  onEditingStateChange?(editing: boolean, dirty: boolean): void;
  ref?: Ref<FilePreviewHandle>;
}
