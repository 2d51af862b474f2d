/*
 * Turns the policy flags into menu items, and runs nothing itself: a click only passes the item's
 * kind to `start`. An item appears when its flag is true and the option of the same name is not
 * exactly false, so an option can hide an action but not grant one.
 */
import type { PreviewActionItem } from '@workspace-ui/components/file-preview/model/preview-action';
import {
  DeleteIcon,
  DownloadIcon,
  ExportIcon,
  HistoryIcon,
  ImportIcon,
  SettingsIcon,
} from '@workspace-ui/icons/interface-icons';
import type { BrowserTexts } from '../texts/browser-labels';
import type { PreviewActionPolicy } from './preview-action-policy';

export type PreviewActionKind = 'download' | 'history' | 'configure' | 'importPack' | 'exportPack' | 'delete';

/** False hides an action. Anything else leaves it to the policy. */
export type PreviewActionOptions = Partial<Record<PreviewActionKind, boolean>>;

/**
 * Sets the order of the groups and of the items in them. A kind that is missing here gets no item,
 * and the compiler does not notice it.
 */
const GROUPS: PreviewActionKind[][] = [
  ['download', 'history', 'configure'],
  ['importPack', 'exportPack'],
  ['delete'],
];
const ICON = { width: 14, height: 14 };

/** The menu items that a resource offers, in three groups. */
export function previewActionGroups(
  policy: PreviewActionPolicy,
  options: PreviewActionOptions | undefined,
  text: BrowserTexts,
  start: (kind: PreviewActionKind) => void,
): PreviewActionItem[][] {
  // The record type demands an entry for each kind, so a new kind does not compile until it has
  // its label and icon here.
  const looks: Record<PreviewActionKind, Omit<PreviewActionItem, 'key' | 'onClick'>> = {
    download: { label: text.download, icon: <DownloadIcon {...ICON} />, kind: 'download' },
    history: {
      label: text.history,
      icon: <HistoryIcon {...ICON} />,
      pinned: policy.fileHistory,
      className: 'kx-file-browser__preview-action--history',
    },
    configure: { label: text.workflow.configure, icon: <SettingsIcon {...ICON} /> },
    importPack: { label: text.importPack, icon: <ImportIcon {...ICON} /> },
    exportPack: { label: text.exportPack, icon: <ExportIcon {...ICON} /> },
    delete: {
      label: text.deleteFile,
      icon: <DeleteIcon {...ICON} />,
      className: 'kx-file-browser__preview-action--danger',
    },
  };
  // A group stays in the result even when nothing in it is left: with only `download` allowed, the
  // result is one item followed by two empty lists.
  return GROUPS.map((kinds) =>
    kinds
      .filter((kind) => policy[kind] && options?.[kind] !== false)
      .map((kind) => ({ ...looks[kind], key: kind, onClick: () => start(kind) })),
  );
}
