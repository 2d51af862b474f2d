/*
 * Places the ellipsis and indicator markers at the end of the text by searching the tree
 * backwards, depth first. The search of each level answers with a changed copy of its nodes, with
 * `blocked`, or with undefined when it found no place and the level above should look further
 * back. Without markers or a place for them, the caller gets the same tree object back.
 */
import type { Element, Root, RootContent } from 'hast';
import { SLOT_TAG } from '../pipeline/inserted-elements';

export const TAIL_MARKER_TAG = 'agentic-markdown-tail-marker';

const BLOCKING_TAGS = ['img', 'pre'];
const OPAQUE_TAGS = [SLOT_TAG, 'data-inline', 'code'];
const INLINE_TAGS = ['span', 'a', 'em', 'strong', 'u', 'del', 'mark', 'small', 'sub', 'sup'];

/** Returns a tree with the markers behind its last visible text. Only the path to that text is copied. */
export function insertTailMarkers(
  tree: Root,
  { showEllipsis, showIndicator }: { showEllipsis: boolean; showIndicator: boolean },
): Root {
  const markers = [showEllipsis && 'ellipsis', showIndicator && 'indicator']
    .filter((kind) => kind !== false)
    .map(
      (dataKind): Element => ({
        type: 'element',
        tagName: TAIL_MARKER_TAG,
        properties: { dataKind },
        children: [],
      }),
    );
  const children = markers.length ? insertAtEnd(tree.children, markers) : undefined;
  return Array.isArray(children) ? { ...tree, children } : tree;
}

function insertAtEnd<Node extends RootContent>(
  nodes: Node[],
  markers: Element[],
): (Node | Element)[] | 'blocked' | undefined {
  const result: (Node | Element)[] = nodes;
  for (let index = nodes.length - 1; index >= 0; index--) {
    const node: RootContent = nodes[index]!;
    const behind = () => result.toSpliced(index + 1, 0, ...markers);
    if (node.type === 'text' && node.value.trim()) return behind();
    if (node.type !== 'element') continue;
    // Stops the whole search: a document that ends in a `pre` gets no markers, even with text
    // before it.
    if (BLOCKING_TAGS.includes(node.tagName)) return 'blocked';
    if (OPAQUE_TAGS.includes(node.tagName)) return behind();
    const children = insertAtEnd(node.children, markers);
    if (children) return children === 'blocked' ? children : result.with(index, { ...node, children });
    // An inline element without text still takes the markers behind it, whereas an empty `br` is
    // passed over: in `Hi<br>` they land between the two.
    if (INLINE_TAGS.includes(node.tagName)) return behind();
  }
  return undefined;
}
