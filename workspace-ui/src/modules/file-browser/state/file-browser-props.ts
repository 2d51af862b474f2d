import type { ElementAttributes } from '@ui-base/controls/element-attributes';
import type { UiLocale } from '@ui-base/language/ui-language';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { TreeExpansionOptions } from '@workspace-ui/components/directory-tree/use-directory-listing-tree';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { ExperienceDashboardSlots } from '@workspace-ui/components/experience-dashboard/experience-dashboard-props';
import type { ActionBarEntries } from '@workspace-ui/components/file-browser-action-bar/file-browser-action-bar';
import type { FileTreeProps } from '@workspace-ui/components/file-tree/file-tree-props';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { ExperienceDataSource } from '@workspace-ui/server/experience-records';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { CompileHostHooks } from '../compile-config/compile-host-hooks';
import type { DashboardDescriptor, DashboardKind } from '../model/dashboard-descriptor';
import type { AclOptions } from '../permissions/acl-options';
import type { AclTexts } from '../permissions/acl-texts';
import type { FileBrowserLabels } from '../texts/browser-labels';
import type { LeaveAnswer, OpenResourceOptions } from './file-browser-state';
import type { BrowserPreviewSlots, PreviewActionSwitches } from './preview-slots';

export interface FileBrowserHandle {
  /** Asks before an unsaved draft is left. Resolves to true when the URI is current and its row is in view. */
  openResource(uri: string, options?: OpenResourceOptions): Promise<boolean>;
  /** Asks the user for a pack that may be imported into the directory. Doesn't import it. */
  choosePackFile(directoryUri: string, signal?: AbortSignal): Promise<File | undefined>;
  /** Asks before an unsaved draft is left, unless the user has already agreed to lose it. */
  confirmLeave(isAgreed?: boolean): LeaveAnswer;
  /** Takes the drafts of a moved file or directory along, and shows the current node at its new place. */
  followMove(from: string, to: string): Promise<void>;
  /** Reloads one directory, or the whole tree. */
  refresh(uri?: string): Promise<void>;
}

export interface FileBrowserProps
  extends ElementAttributes,
    TreeExpansionOptions,
    ActionBarEntries,
    Pick<CompileHostHooks, 'canEditCompileSkill'> {
  ref?: Ref<FileBrowserHandle>;
  /** The browser is controlled whenever this is given, null included. */
  uri?: string | null;
  defaultUri?: string;
  /** The root of the tree. Nothing outside it can be opened. */
  rootUri?: string;
  /** Expands the tree down to the first `uri`. */
  revealInitialUri?: boolean;
  requestOptions?: RequestOptions;
  readOnly?: boolean;
  /** Turns on permission lookups and the access dialog. */
  acl?: boolean | AclOptions;
  hideDeniedEntries?: boolean;
  /** All kinds by default. */
  dashboardKinds?: readonly DashboardKind[];
  experienceDataSource?: ExperienceDataSource;
  experienceDashboardSlots?: ExperienceDashboardSlots;
  previewActions?: PreviewActionSwitches;
  previewSlots?: BrowserPreviewSlots;
  treeFooter?: ReactNode;
  slots?: { treeFooter?: ReactNode; errorFallback?: ErrorFallback };
  locale?: UiLocale;
  labels?: FileBrowserLabels & { acl?: LocaleCopyOverrides<AclTexts> };
  className?: string;
  style?: CSSProperties;
  getTreeRowAttributes?: FileTreeProps['getRowAttributes'];
  /** Returning nothing keeps the built-in dashboard. */
  renderDashboard?(descriptor: DashboardDescriptor): ReactNode;
  /** The host's own question before the current node is left, asked after the preview's. */
  confirmResourceLeave?(): LeaveAnswer;
  onUriChange?(uri: string): void;
  onSelect?(row: EntryRow): void;
  onEditingStateChange?(editing: boolean, dirty: boolean): void;
  onPreviewError?(uri: string, error: Error): void;
}
