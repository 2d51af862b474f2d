import type {
  FileEditingCapability,
  InitialAnnotation,
} from '@workspace-ui/components/file-preview/model/file-editing-capability';
import type {
  PreviewActionContext,
  PreviewActionItem,
  PreviewActionList,
} from '@workspace-ui/components/file-preview/model/preview-action';
import type { PreviewSlots } from '@workspace-ui/components/file-preview/model/preview-tab';
import type { ReactNode } from 'react';
import type { CompileHostHooks } from '../compile-config/compile-host-hooks';

type SwitchName =
  | 'copyContent'
  | 'download'
  | 'history'
  | 'configure'
  | 'importPack'
  | 'exportPack'
  | 'delete'
  | 'copyPath'
  | 'viewSwitch'
  | 'edit';

/** False hides an action. */
export interface PreviewActionSwitches extends Partial<Record<SwitchName, boolean>> {
  /** Returns where the cursor starts in a file that is opened for repair. At its first conflict by default. */
  locateDirectoryRepair?: Exclude<InitialAnnotation, string>['locate'];
}

export interface BrowserActionContext extends PreviewActionContext {
  canDelete: boolean;
  deleteFile(): void;
  /** The groups that the menu has without the host's own. */
  defaultActions: readonly (readonly PreviewActionItem[])[];
}

interface FooterMetaContext {
  uri: string;
  kind: 'file' | 'directory';
  expiresAt?: string | number | null;
}

/** The parts that a host can add to the preview, or replace in it. */
export interface BrowserPreviewSlots
  extends Pick<PreviewSlots, 'hiddenPathMenu' | 'extraActions'>,
    Omit<CompileHostHooks, 'canEditCompileSkill'> {
  /** Replaces the toolbar. */
  actions?: ReactNode | ((context: BrowserActionContext) => ReactNode);
  /** Replaces the items of the menu. */
  actionItems?: PreviewActionList | ((context: BrowserActionContext) => PreviewActionList);
  /** Shown for the directories below `halvet://system`. */
  systemDirectoryBody?: ReactNode;
  /** Makes one system file editable. */
  systemFileEditing?: { uri: string; editing: FileEditingCapability };
  /** Lets the host confirm or delay a change of tab. */
  requestPreviewTabChange?(proceed: () => void): void;
  renderFooterMeta?(context: FooterMetaContext): ReactNode;
}
