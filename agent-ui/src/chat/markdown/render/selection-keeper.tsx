import { Component, type ReactNode, type RefObject } from 'react';

interface SelectionKeeperProps {
  root: RefObject<HTMLElement | null>;
  children: ReactNode;
}

type SelectionEnds = [anchor: Node, anchorOffset: number, focus: Node, focusOffset: number];

/**
 * React rewrites a growing text node whole, which moves a selection inside it to the node's start.
 * This puts the selection back. Only a class can read the DOM just before React changes it.
 */
export class SelectionKeeper extends Component<SelectionKeeperProps> {
  override getSnapshotBeforeUpdate(): SelectionEnds | null {
    const selection = document.getSelection();
    if (selection?.type !== 'Range') return null;
    const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
    const root = this.props.root.current;
    if (!anchorNode || !focusNode || !(root?.contains(anchorNode) || root?.contains(focusNode))) return null;
    return [anchorNode, anchorOffset, focusNode, focusOffset];
  }

  override componentDidUpdate(_props: unknown, _state: unknown, ends: SelectionEnds | null): void {
    const selection = ends && document.getSelection();
    if (!selection) return;
    const [anchor, anchorOffset, focus, focusOffset] = ends;
    const hasMoved = selection.anchorOffset !== anchorOffset || selection.focusOffset !== focusOffset;
    if (hasMoved && hasOffset(anchor, anchorOffset) && hasOffset(focus, focusOffset))
      selection.setBaseAndExtent(...ends);
  }

  override render() {
    return this.props.children;
  }
}

function hasOffset(node: Node, offset: number): boolean {
  return node.isConnected && offset <= (node instanceof Text ? node.length : node.childNodes.length);
}
