import { uriBaseName } from '@shared/slash-paths';
import { Button } from '@ui-base/controls/primitives/button';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { decodedResourceUri, isSystemScopeUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { EXAMPLE_SKILLS_URI } from '@ui-base/resource-uri/tree-uri';
import { createChildDirectory } from '@workspace-ui/compile/directory-checks';
import { encodeListedUri, isNamespaceRoot } from '@workspace-ui/compile/uri-rules';
import { fileTreeLabels } from '@workspace-ui/components/file-tree/file-tree-labels';
import { MoreExistsRow } from '@workspace-ui/components/more-exists-row/more-exists-row';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { type ReactNode, useState } from 'react';
import { ContextPicker } from '../context-picker';
import type { ContextPickerContentProps } from '../context-picker-props';
import type { ContextReference } from '../context-reference';
import { type ContextReferences, useContextReferences } from '../references/use-context-references';
import { compileCardLabels } from './compile-card-labels';
import type { ContextTreePickerDialogProps } from './context-tree-picker-props';
import { CreateDirectoryAction } from './create-directory-action';
import { CreateDirectoryDialog } from './create-directory-dialog';
import { explainCreateFailure } from './directory-permission';
import { interactionTexts } from './interaction-texts';
import { type PickerMode, pickerRowsForMode } from './picker-rows-for-mode';
import { SkillPickerDialog } from './skill-upload/skill-picker-dialog';

/**
 * Chooses the sources, the output directory or the skill of a compile task. The tree loads while it is closed.
 * Inside, URIs are spelled as the tree lists them. `initial` and `onConfirm` use the spelling of compile tasks.
 */
export function ContextTreePickerDialog(props: ContextTreePickerDialogProps) {
  const { mode, open = true, scope = {}, onOpenUri } = props;
  useTranslationRevision();
  const defaultClient = useClientOrDefault();
  const { client = defaultClient, requestOptions, scopeKey } = scope;
  const isSkill = mode === 'skill';
  const [changed, setChanged] = useState<readonly ContextReference[]>();
  const [openedNamespace, setOpenedNamespace] = useState<string>();
  const [isCreating, setCreating] = useState(false);
  const initial = props.initial.map((item) => ({ ...item, uri: decodedResourceUri(item.uri) }));
  const selection = (changed ?? initial).filter(({ uri }) => isSkill || !isSystemScopeUri(uri));
  const parentUri = selection[0]?.uri ?? openedNamespace ?? 'halvet://resources';

  const { references, refreshDirectory } = useContextReferences({
    enabled: true,
    preloadDirectory: true,
    directoryClient: client,
    searchSkills: isSkill,
    requestOptions,
    scopeKey,
  });
  if (!open || !references) return null;

  const select = (items?: readonly ContextReference[]) => {
    references.onQueryChange('');
    setChanged(items);
    setCreating(false);
  };
  const reset = () => {
    select(undefined);
    setOpenedNamespace(undefined);
  };
  const cancel = () => {
    reset();
    props.onCancel();
  };

  if (isCreating) {
    return (
      <CreateDirectoryDialog
        parentUri={parentUri}
        operations={{
          async createDirectory(parent, name) {
            try {
              return await createChildDirectory(client, encodeListedUri(parent), name, requestOptions);
            } catch (error) {
              throw explainCreateFailure(error, requestOptions?.signal);
            }
          },
          refresh: refreshDirectory,
        }}
        labels={interactionTexts()}
        triggerRef={props.triggerRef}
        onCreated={(uri) => select([{ uri, name: uriBaseName(uri), type: 'directory' }])}
        onClose={() => setCreating(false)}
      />
    );
  }

  const labels = labelsOf(mode);
  const picker: ContextPickerContentProps = {
    title: props.question ?? labels.title,
    labels,
    rows: pickerRowsForMode(references.rows, mode),
    rootOrder: 'context',
    value: selection,
    multiple: mode === 'source',
    allowEmpty: mode === 'source' && initial.length > 0,
    showSelection: mode !== 'source' && selection.length > 0,
    revealUri: isSkill ? EXAMPLE_SKILLS_URI : undefined,
    loading: references.isLoading,
    isReady: !references.isLoading,
    error: references.error,
    emptyFallback: renderEmpty(references),
    query: references.query,
    slots: { treeFooter: references.hasMore && <MoreExistsRow />, ...props.slots },
    renderRowIcon: (row) => FileTypeIcon(row.name),
    renderRowTooltip: () => false,
    operations: {
      toggleExpand(row) {
        if (mode === 'target' && isNamespaceRoot(row.uri))
          setOpenedNamespace(row.expanded ? undefined : row.uri);
        return references.onExpand(row.uri);
      },
      loadMore: (row) => references.onLoadMore(row.parentId ?? ROOT_URI),
      retry: (row) => references.onRetry(row.parentId),
    },
    onQueryChange: references.onQueryChange,
    onOpenEntry: onOpenUri && !isSkill ? ({ uri }) => onOpenUri(uri) : undefined,
    onChange: setChanged,
    onCancel: cancel,
    onConfirm(items) {
      reset();
      props.onConfirm(items.map((item) => ({ ...item, uri: encodeListedUri(item.uri) })));
    },
  };

  if (isSkill) {
    const selectUploaded = (skillFile: ContextReference) => {
      select([skillFile]);
      // The skill is selected whether or not the tree can be refreshed.
      refreshDirectory().catch(() => {});
    };
    return (
      <SkillPickerDialog
        picker={picker}
        requestOptions={requestOptions}
        triggerRef={props.triggerRef}
        onUploaded={selectUploaded}
      />
    );
  }
  const createAction =
    mode === 'target' ? (
      <CreateDirectoryAction
        client={client}
        parentUri={encodeListedUri(parentUri)}
        requestOptions={requestOptions}
        onClick={() => setCreating(true)}
      />
    ) : undefined;
  return (
    <ContextPicker
      {...picker}
      slots={{ footerStart: createAction, ...picker.slots }}
      open
      className={`kx-halvet-bot__${mode}-picker`}
      triggerRef={props.triggerRef}
    />
  );
}

function labelsOf(mode: PickerMode): { title: string; search?: string; selected?: string } {
  const card = compileCardLabels();
  const { directorySearch, directorySelected } = interactionTexts();
  return {
    source: { title: card.titles.compile_source },
    target: { title: card.titles.compile_target, search: directorySearch, selected: directorySelected },
    skill: { title: card.wikiSkillPickerTitle, search: card.searchSkills, selected: card.selectedSkill },
  }[mode];
}

/** A failed or cut-off search may have no rows, which must not read as "no matches". */
function renderEmpty({ error, hasMore, onRetry }: ContextReferences): ReactNode {
  if (!error) return hasMore ? false : undefined;
  return (
    <p className="kx-context-picker__empty">
      <Button size="small" onClick={() => onRetry()}>
        {fileTreeLabels().retry}
      </Button>
    </p>
  );
}
