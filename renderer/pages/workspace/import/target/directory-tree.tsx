import './directory-tree.css';
import { ChevronIcon, FolderIcon, FolderOpenIcon, PlusIcon } from '@renderer/components/icons/line-icons';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { Button, Empty, Skeleton } from 'antd';
import { useEffect, useId, useRef } from 'react';
import { DirectoryTreeCreateRow } from './directory-tree-create-row';
import { handleDirectoryTreeKey } from './directory-tree-keys';
import type { DirectoryTreeProps } from './directory-tree-props';
import { nodeOf } from './directory-tree-store';

interface DirectoryRowProps {
  tree: DirectoryTreeProps;
  uri: string;
  name: string;
  level: number;
}

/** Directories below a fixed set of roots, to select one or create a child in place. */
export function DirectoryTree(tree: DirectoryTreeProps) {
  const { resourceRootUris, emptyMessage } = tree;
  const list = useRef<HTMLDivElement>(null);
  const { selectedUri, nodes } = tree.state;
  const isListed = Object.values(nodes).some((node) =>
    node.children.some(({ path }) => path === selectedUri),
  );
  const isRootSelected = resourceRootUris.includes(selectedUri);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the selected row appears when these change
  useEffect(() => {
    if (isRootSelected) return;
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [selectedUri, isListed]);

  if (emptyMessage) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={emptyMessage} />;
  return (
    <div ref={list} role="tree" className="kx-directory-tree" onKeyDown={handleDirectoryTreeKey}>
      {resourceRootUris.map((uri) => (
        <DirectoryRow key={uri} tree={tree} uri={uri} name={uri} level={1} />
      ))}
    </div>
  );
}

function DirectoryRow({ tree, uri, name, level }: DirectoryRowProps) {
  const labelId = useId();
  const { state, labels, createDraft } = tree;
  const { children, expanded = false, loaded, loading, error } = nodeOf(state, uri);
  const isRoot = tree.resourceRootUris.includes(uri);
  const isCreating = createDraft?.isLoading;
  const holdsDraft = `${createDraft?.parentUri}/`.startsWith(`${uri}/`);
  const hasToggle = isRoot || expanded || !loaded || children.length > 0;
  // The arrow keys reach the other rows.
  const tabIndex = uri === tree.resourceRootUris[0] || state.selectedUri === uri ? 0 : -1;
  const startChild = () => {
    if (!expanded) tree.onToggleDirectory(uri, false, { preserveSelection: true });
    tree.onStartChildDirectory(uri);
  };

  return (
    <>
      {/* biome-ignore lint/a11y/useFocusableInteractive: the row's buttons take the focus */}
      <div
        role="treeitem"
        className="kx-directory-tree__row"
        aria-labelledby={labelId}
        aria-level={level}
        aria-selected={state.selectedUri === uri}
        aria-expanded={hasToggle ? expanded : undefined}
        aria-busy={expanded && loading}
      >
        {hasToggle ? (
          <button
            type="button"
            className="kx-directory-tree__toggle"
            tabIndex={-1}
            aria-label={expanded ? labels.collapse(name) : labels.expand(name)}
            disabled={expanded && holdsDraft}
            onClick={() => tree.onToggleDirectory(uri, expanded, { preserveSelection: isCreating })}
          >
            {loading ? <LoadingIcon /> : <ChevronIcon size={12} />}
          </button>
        ) : (
          <span className="kx-directory-tree__toggle" />
        )}
        <button
          type="button"
          id={labelId}
          className="kx-directory-tree__label"
          title={uri}
          tabIndex={tabIndex}
          disabled={isCreating}
          onClick={() => tree.onSelectDirectory(uri)}
        >
          {expanded ? <FolderOpenIcon size={16} /> : <FolderIcon size={16} />}
          <span className="kx-import__line">{name}</span>
          {tree.rootTags?.[uri]}
        </button>
        <Tooltip content={labels.create}>
          <Button
            type="text"
            size="small"
            tabIndex={tabIndex}
            aria-label={labels.create}
            icon={<PlusIcon size={14} />}
            disabled={isCreating || (isRoot && Boolean(error))}
            onClick={startChild}
          />
        </Tooltip>
      </div>
      {expanded && <DirectoryContent tree={tree} uri={uri} name={name} level={level + 1} />}
    </>
  );
}

const SKELETON_WIDTHS = ['42%', '58%', '34%'];

function DirectoryContent({ tree, uri, name, level }: DirectoryRowProps) {
  const { labels } = tree;
  const { children, loaded, loading, error } = nodeOf(tree.state, uri);
  const draft = tree.createDraft?.parentUri === uri ? tree.createDraft : undefined;
  const isBare = children.length === 0 && !draft && !error;
  return (
    <fieldset className="kx-directory-tree__children">
      {draft && (
        <DirectoryTreeCreateRow
          draft={draft}
          parentName={name}
          labels={labels}
          onChange={tree.onChangeChildDirectory}
          onCancel={tree.onCancelChildDirectory}
          onConfirm={tree.onConfirmChildDirectory}
        />
      )}
      {error && (
        <ErrorContent
          size="inline"
          title={error}
          actions={
            <Button
              type="link"
              size="small"
              onClick={() => tree.onToggleDirectory(uri, false, { preserveSelection: true })}
            >
              {labels.retry}
            </Button>
          }
        />
      )}
      {isBare && loading && <Skeleton active title={false} paragraph={{ rows: 3, width: SKELETON_WIDTHS }} />}
      {isBare && loaded && labels.emptyDirectory && (
        <p role="status" className="kx-import__hint">
          {labels.emptyDirectory}
        </p>
      )}
      {children.map((child) => (
        <DirectoryRow key={child.path} tree={tree} uri={child.path} name={child.name} level={level} />
      ))}
    </fieldset>
  );
}
