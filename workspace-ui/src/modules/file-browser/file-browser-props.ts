import type { UiLocale } from '@ui-base/language/ui-language';
import type { PreviewSlots } from '@workspace-ui/components/file-preview/preview-tab';
import type { ReactElement, ReactNode, Ref } from 'react';

export interface OpenResourceOptions {
  anchor?: string;
  view?: 'dashboard';
  /** Expands the tree down to the resource and scrolls to it. True by default. */
  reveal?: boolean;
}

export interface FileBrowserHandle {
  /** Asks before an unsaved draft is left. Resolves to true when the URI became the current one. */
  openResource(uri: string, options?: OpenResourceOptions): Promise<boolean>;
  choosePackFile(directoryUri: string, signal?: AbortSignal): Promise<File | undefined>;
  confirmLeave(): boolean | Promise<boolean>;
  /** Reloads one directory, or the whole tree. */
  refresh(uri?: string): Promise<void>;
}

export interface FileBrowserProps {
  ref?: Ref<FileBrowserHandle>;
  /** The browser is controlled whenever this is given, null included. */
  uri?: string | null;
  locale?: UiLocale;
  previewSlots?: Pick<PreviewSlots, 'hiddenPathMenu'>;
  onUriChange?(uri: string | null): void;
  onConnectAgent?(): void;
  /** Wraps the action bar's import button, for instance in a menu. */
  renderImportResources?(trigger: ReactElement): ReactNode;
}
