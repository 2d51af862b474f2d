import './directory-tree.css';
import { ChevronIcon, FolderIcon, FolderOpenIcon, PlusIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { Button, Skeleton } from 'antd';
import { type ReactNode, useEffect, useRef } from 'react';
import { DirectoryTreeCreateRow } from './directory-tree-create-row';
import { nodeOf } from './directory-tree-store';
import type { DirectoryTreeModel } from './use-directory-tree';

interface DirectoryTreeProps {
  tree: DirectoryTreeModel;
  /** The tag beside each root, by the root's URI and in display order. */
  rootTags: Record<string, ReactNode>;
  language: InterfaceLanguage;
}

export function DirectoryTree({ tree, rootTags, language }: DirectoryTreeProps) {
  const list = useRef<HTMLDivElement>(null);
  const { selectedUri, nodes } = tree.state;
  const knownCount = Object.values(nodes).reduce((count, node) => count + node.children.length, 0);
  const isRootSelected = selectedUri in rootTags;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the selected row appears or moves when these change
  useEffect(() => {
    if (isRootSelected) return;
    list.current
      ?.querySelector('[aria-selected="true"] > :first-child')
      ?.scrollIntoView({ block: 'nearest' });
  }, [selectedUri, knownCount]);

  return (
    <div ref={list} role="tree" className="kx-directory-tree">
      {Object.entries(rootTags).map(([uri, tag]) => (
        <DirectoryRow key={uri} tree={tree} language={language} uri={uri} name={uri} rootTag={tag} />
      ))}
    </div>
  );
}

interface DirectoryRowProps extends Omit<DirectoryTreeProps, 'rootTags'> {
  uri: string;
  name: string;
  rootTag?: ReactNode;
}

function DirectoryRow({ tree, language, uri, name, rootTag }: DirectoryRowProps) {
  const text = textIn(language);
  const { store, state, createDraft, setCreateDraft } = tree;
  const { children, expanded = false, loaded, loading, error } = nodeOf(state, uri);
  const isRoot = rootTag !== undefined;
  const isCreating = createDraft?.isLoading;
  const holdsDraft = `${createDraft?.parentUri}/`.startsWith(`${uri}/`);
  const hasToggle = isRoot || expanded || !loaded || children.length > 0;
  const createLabel = text('新建子目录', 'New subdirectory');
  const startChild = () => {
    if (!expanded) store.open(uri);
    setCreateDraft({ parentUri: uri, value: '' });
  };

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the row's buttons take the focus
    <div
      role="treeitem"
      aria-label={name}
      aria-selected={state.selectedUri === uri}
      aria-expanded={hasToggle ? expanded : undefined}
      aria-busy={expanded && loading}
    >
      <div className="kx-directory-tree__row">
        {hasToggle ? (
          <button
            type="button"
            className="kx-directory-tree__toggle"
            aria-label={(expanded ? text('收起 ', 'Collapse ') : text('展开 ', 'Expand ')) + name}
            disabled={expanded && holdsDraft}
            onClick={() => store.toggle(uri, { preserveSelection: isCreating })}
          >
            {loading ? <LoadingIcon /> : <ChevronIcon size={12} />}
          </button>
        ) : (
          <span className="kx-directory-tree__toggle" />
        )}
        <button
          type="button"
          className="kx-directory-tree__label"
          title={uri}
          disabled={isCreating}
          onClick={() => store.select(uri)}
        >
          {expanded ? <FolderOpenIcon size={16} /> : <FolderIcon size={16} />}
          <span className="kx-import__line">{name}</span>
          {rootTag}
        </button>
        <Tooltip content={createLabel}>
          <Button
            type="text"
            size="small"
            aria-label={createLabel}
            icon={<PlusIcon size={14} />}
            disabled={isCreating || (isRoot && Boolean(error))}
            onClick={startChild}
          />
        </Tooltip>
      </div>
      {expanded && <DirectoryContent tree={tree} language={language} uri={uri} name={name} />}
    </div>
  );
}

const SKELETON_WIDTHS = ['42%', '58%', '34%'];

function DirectoryContent({ tree, language, uri, name }: DirectoryRowProps) {
  const text = textIn(language);
  const { children, loaded, loading, partial, error } = nodeOf(tree.state, uri);
  const draft = tree.createDraft?.parentUri === uri ? tree.createDraft : undefined;
  const isBare = children.length === 0 && !draft && !error;
  return (
    <fieldset className="kx-directory-tree__children">
      {draft && (
        <DirectoryTreeCreateRow
          draft={draft}
          parentName={name}
          language={language}
          onChange={(value) => tree.setCreateDraft({ parentUri: uri, value })}
          onCancel={() => tree.setCreateDraft(undefined)}
          onConfirm={tree.confirmDraft}
        />
      )}
      {error && (
        <ErrorContent
          size="inline"
          title={error}
          actions={
            <Button type="link" size="small" onClick={() => tree.store.open(uri)}>
              {text('重试', 'Retry')}
            </Button>
          }
        />
      )}
      {isBare && loading && <Skeleton active title={false} paragraph={{ rows: 3, width: SKELETON_WIDTHS }} />}
      {isBare && loaded && !partial && (
        <p role="status" className="kx-import__hint">
          {text(
            '暂无子目录，可直接选中当前目录或点击新建',
            'No subdirectories yet. Select this directory or create a new one.',
          )}
        </p>
      )}
      {children.map((child) => (
        <DirectoryRow key={child.path} tree={tree} language={language} uri={child.path} name={child.name} />
      ))}
    </fieldset>
  );
}
