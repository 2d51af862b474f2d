/*
 * Draws a directory of the scope tree as a row with an expand button and a choice and, while it is
 * expanded, its subdirectories as further nodes of the same kind. Branches mount only on
 * expansion, so the tree is listed level by level as the user opens it. Each node keeps its own
 * expansion, while the choice and the prepared request come from the shared `tree`, and toggles go
 * back up through it. Until the request is ready, an expanded node shows its progress or its
 * error.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { displayHalvetUri, uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type {
  DirectoryRequest,
  DirectoryRequestState,
} from '@workspace-ui/components/directory-tree/listing/use-directory-request';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { fileTreeLabels } from '@workspace-ui/components/file-tree/file-tree-labels';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { ChevronRightIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { useId, useState } from 'react';
import type { BrowserTexts } from '../../texts/browser-labels';
import { ScopeChoice } from './scope-choice';
import { useScopeDirectory } from './use-scope-directory';

/** The state that all nodes of one scope menu share. */
interface ScopeTree {
  text: BrowserTexts;
  scopes: readonly string[];
  multiple: boolean;
  groupName: string;
  preparation: DirectoryRequestState;
  onToggle(uri: string): void;
}

export function ScopeTreeNode({ uri, label, tree }: { uri: string; label: string; tree: ScopeTree }) {
  const { text, scopes, multiple, preparation } = tree;
  const labels = fileTreeLabels(text.tree);
  const branchesId = useId();
  // Lost when an ancestor collapses, since that unmounts the nodes below it. The choice survives,
  // because it lives in the menu.
  const [isExpanded, setExpanded] = useState(false);
  const isCovered = multiple && scopes.some((scope) => scope !== uri && isSameOrDescendant(uri, scope));
  const checked = isCovered || scopes.includes(uri);
  return (
    <li className="kx-file-browser-search__scope-node">
      <div className="kx-file-browser-search__scope-row">
        <Button
          variant="text"
          size="small"
          className="kx-file-browser-search__scope-expand"
          aria-label={fillPlaceholders(isExpanded ? labels.collapse : labels.expand, { name: label })}
          aria-expanded={isExpanded}
          aria-controls={isExpanded ? branchesId : undefined}
          onClick={() => setExpanded(!isExpanded)}
        >
          <ChevronRightIcon width={12} height={12} />
        </Button>
        <ScopeChoice
          groupName={tree.groupName}
          multiple={multiple}
          checked={checked}
          disabled={isCovered}
          indeterminate={!checked && scopes.some((scope) => isSameOrDescendant(scope, uri))}
          title={displayHalvetUri(uri)}
          onToggle={() => tree.onToggle(uri)}
        >
          <FolderIcon width={14} height={14} />
          {label}
        </ScopeChoice>
      </div>
      {isExpanded && (
        <ul id={branchesId} className="kx-file-browser-search__scope-branches">
          {preparation.request ? (
            <ScopeBranches request={preparation.request} uri={uri} tree={tree} />
          ) : (
            <ListingState
              text={text}
              failed={Boolean(preparation.error)}
              loading={!preparation.error}
              load={preparation.retry}
            />
          )}
        </ul>
      )}
    </li>
  );
}

/**
 * A component of its own because its hook needs a request, and a hook can't be called
 * conditionally. The parent mounts it once the request exists.
 */
function ScopeBranches({ request, uri, tree }: { request: DirectoryRequest; uri: string; tree: ScopeTree }) {
  const { children, loading, failed, hasMore, load } = useScopeDirectory(request, uri);
  // The state row follows the children, so loaded directories stay visible while the next page
  // loads or fails. A page may hold nothing but files, which the hook filters out; then there are
  // no children yet, but still a button to load more.
  return (
    <>
      {children.map((child) => (
        <ScopeTreeNode key={child} uri={child} label={uriDisplayName(child)} tree={tree} />
      ))}
      {(loading || failed || hasMore || !children.length) && (
        <ListingState text={tree.text} loading={loading} failed={failed} hasMore={hasMore} load={load} />
      )}
    </>
  );
}

interface ListingStateProps {
  text: BrowserTexts;
  loading: boolean;
  failed: boolean;
  hasMore?: boolean;
  /**
   * Serves both retry and load more. The caller decides which request that means.
   */
  load(): void;
}

function ListingState({ text, loading, failed, hasMore, load }: ListingStateProps) {
  const labels = fileTreeLabels(text.tree);
  const loadButton = (label: string) => (
    <Button variant="text" size="small" loading={loading} onClick={load}>
      {label}
    </Button>
  );
  // Failure comes first: after a failed next page `hasMore` can still be true, and the plain
  // button would hide the error. The text for an empty directory is left for when nothing failed,
  // nothing is loading and no page remains.
  const content = () => {
    if (failed) return <ErrorContent size="inline" title={labels.error} actions={loadButton(text.retry)} />;
    if (hasMore) return loadButton(labels.loadMore);
    return <span role="status">{loading ? text.loading : labels.emptyDirectory}</span>;
  };
  return <li className="kx-file-browser-search__scope-message">{content()}</li>;
}
