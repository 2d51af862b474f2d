/*
 * Offers a popover with a directory tree for choosing search scopes, and a chip for each chosen
 * scope that isn't a root. The applied scopes belong to the parent; the picker itself holds only
 * whether the popover is open. The menu prepares one directory request and shares it, together
 * with the draft choice, with all nodes of the tree. Confirming the draft and removing a chip take
 * the same path: report the new list, then close.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from '@ui-base/controls/primitives/button';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Checkbox } from '@workspace-ui/components/checkbox/checkbox';
import { useDirectoryRequest } from '@workspace-ui/components/directory-tree/listing/use-directory-request';
import { useClient } from '@workspace-ui/context/use-client';
import { ChevronDownIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { useId, useRef, useState } from 'react';
import type { BrowserTexts } from '../../texts/browser-labels';
import { toggleScope } from '../search-filters';
import { ScopeTreeNode } from './scope-tree-node';

interface ScopePickerProps {
  text: BrowserTexts;
  roots: readonly string[];
  scopes: readonly string[];
  multiple: boolean;
  requestOptions?: RequestOptions;
  onChange(scopes: readonly string[]): void;
}

/** Chooses directories below the scope roots from a tree, and lists them as removable chips. */
export function ScopePicker({ onChange, ...choice }: ScopePickerProps) {
  const { text, roots, scopes } = choice;
  const menuId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  // Focus moves to the trigger before the popover closes, or it could be lost along with the
  // menu's controls.
  const close = () => {
    trigger.current?.focus();
    setOpen(false);
  };
  // Chips use this as well: a removed chip disappears with the focus on it, so the trigger takes
  // the focus over.
  const applyAndClose = (next: readonly string[]) => {
    onChange(next);
    close();
  };
  return (
    <div className="kx-file-browser-search__scope-picker">
      <Popover
        trigger="click"
        placement="bottom"
        alignment="start"
        className="kx-file-browser-search__scope-popover"
        ariaLabel={text.searchPickScope}
        portalWithinModal
        open={open}
        onOpenChange={setOpen}
        content={<ScopeMenu {...choice} id={menuId} onChange={applyAndClose} onCancel={close} />}
      >
        <Button
          ref={trigger}
          className="kx-file-browser-search__scope-trigger"
          aria-controls={open ? menuId : undefined}
        >
          <FolderIcon width={14} height={14} />
          <span className="kx-file-browser-search__scope-trigger-label">{text.searchPickScope}</span>
          <ChevronDownIcon width={12} height={12} />
        </Button>
      </Popover>
      {scopes
        .filter((scope) => !roots.includes(scope))
        .map((scope) => (
          <Button
            key={scope}
            size="small"
            className="kx-file-browser-search__scope-choice"
            aria-pressed="true"
            title={displayHalvetUri(scope)}
            onClick={() => applyAndClose(scopes.filter((other) => other !== scope))}
          >
            <span>{displayHalvetUri(scope)}</span>
            <RemoveIcon width={12} height={12} aria-hidden="true" />
          </Button>
        ))}
    </div>
  );
}

/** Works on a copy of the choice, which only the confirm button applies. */
function ScopeMenu(props: ScopePickerProps & { id: string; onCancel(): void }) {
  const { id, text, roots, multiple, requestOptions, onChange, onCancel } = props;
  // The prop only seeds this state. While the menu stays mounted, a later change of the applied
  // scopes doesn't reach the draft.
  const [scopes, setScopes] = useState(props.scopes);
  // Prepared here once, not in each node. Nodes can be expanded before it is ready and show its
  // progress or error until then.
  const preparation = useDirectoryRequest(useClient('local'), requestOptions, 'file_browser_directory_load');
  const onToggle = (uri: string) => setScopes(toggleScope(scopes, uri, multiple));
  // The menu's id doubles as the radio group name, so that nodes at every depth exclude each other
  // when only one scope is allowed.
  const tree = { text, scopes, multiple, preparation, groupName: id, onToggle };
  // Counts only the roots themselves. For the roots a and b, the scopes [a, b] tick the box, [a]
  // or [a/x] leave it indeterminate, and [] clears it. Ticking it replaces the draft with the
  // roots, which drops deeper scopes; unticking empties it. `every` is true for an empty list, but
  // the panel renders the picker only when there are roots.
  const hasAll = roots.every((root) => scopes.includes(root));
  return (
    <div id={id} className="kx-file-browser-search__scope-menu">
      <ul className="kx-file-browser-search__scope-tree">
        {roots.map((root) => (
          <ScopeTreeNode key={root} uri={root} label={displayHalvetUri(root)} tree={tree} />
        ))}
      </ul>
      <footer className="kx-file-browser-search__scope-footer">
        {multiple && (
          <Checkbox
            checked={hasAll}
            indeterminate={!hasAll && scopes.length > 0}
            onChange={(all) => setScopes(all ? roots : [])}
          >
            {text.searchAllScopes}
          </Checkbox>
        )}
        <div className="kx-file-browser-search__scope-actions">
          <Button size="small" variant="text" onClick={onCancel}>
            {text.searchCancelScopes}
          </Button>
          <Button size="small" variant="primary" onClick={() => onChange(scopes)}>
            {text.searchConfirmScopes}
          </Button>
        </div>
      </footer>
    </div>
  );
}
