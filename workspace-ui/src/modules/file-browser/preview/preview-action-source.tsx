import { copyText } from '@ui-base/copying/copy-text';
import type {
  PreviewActionContext,
  PreviewActionItem,
  PreviewActions,
} from '@workspace-ui/components/file-preview/model/preview-action';
import type { PreviewSlots } from '@workspace-ui/components/file-preview/model/preview-tab';
import { CopyIcon } from '@workspace-ui/icons/interface-icons';
import type { BrowserActionContext, BrowserPreviewSlots } from '../state/preview-slots';
import type { BrowserTexts } from '../texts/browser-labels';

export interface PreviewActionSourceOptions {
  groups: readonly (readonly PreviewActionItem[])[];
  menuContext: Pick<BrowserActionContext, 'canDelete' | 'deleteFile'>;
  canCopyContent: boolean;
  hostSlots: BrowserPreviewSlots;
  text: Pick<BrowserTexts, 'copyContent' | 'copyContentCopied'>;
  /** Reads all of a file that the preview shows only in part. */
  readWholeText(uri: string): Promise<string>;
}

/** Returns the menu's items and the toolbar slot, with "Copy content" first and the host's changes applied. */
export function buildPreviewActionSource(options: PreviewActionSourceOptions): {
  actions: PreviewActions;
  toolbar: PreviewSlots['actions'];
} {
  const { actions: toolbar, actionItems } = options.hostSlots;
  const contextOf = (state: PreviewActionContext): BrowserActionContext => {
    const copy = copyContentAction(state, options);
    const [first = [], ...others] = options.groups;
    const defaultActions = copy ? [[copy, ...first], ...others] : options.groups;
    return { ...state, ...options.menuContext, defaultActions };
  };
  return {
    actions: (state) => {
      const context = contextOf(state);
      return typeof actionItems === 'function'
        ? actionItems(context)
        : (actionItems ?? context.defaultActions);
    },
    toolbar: typeof toolbar === 'function' ? (state) => toolbar(contextOf(state)) : toolbar,
  };
}

function copyContentAction(
  { editing, draft, source, levelKey }: PreviewActionContext,
  { canCopyContent, text, readWholeText }: PreviewActionSourceOptions,
): PreviewActionItem | undefined {
  const shown = editing ? draft : source.content || undefined;
  if (!canCopyContent || shown === undefined) return undefined;
  return {
    key: 'copyContent',
    kind: 'copyContent',
    label: text.copyContent,
    icon: <CopyIcon width={14} height={14} />,
    className: 'kx-file-browser__preview-action--copy-content',
    copyFeedback: {
      successLabel: text.copyContentCopied,
      identity: JSON.stringify([source.path, source.fileName, levelKey]),
    },
    onClick: async () => {
      const all = source.part && !editing ? await readWholeText(source.path) : shown;
      // A byte order mark belongs to the file, not to its text.
      await copyText(all.replace(/^\uFEFF/, ''));
    },
  };
}
