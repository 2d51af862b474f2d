import type { Nodes, Parents, RootContent } from 'mdast';

/** Calls `visit` for every node, parents before their children. */
export function walkNodes(
  nodes: readonly Nodes[],
  visit: (node: Nodes, parent?: Parents) => void,
  parent?: Parents,
): void {
  for (const node of nodes) {
    visit(node, parent);
    if ('children' in node) walkNodes(node.children, visit, node);
  }
}

/** Replaces each node for which `replace` returns a list, and descends into the others. */
export function replaceNodes(
  parent: Parents,
  replace: (node: RootContent) => RootContent[] | undefined,
): void {
  const children: RootContent[] = [];
  for (const node of parent.children) {
    const replacement = replace(node);
    if (!replacement && 'children' in node) replaceNodes(node, replace);
    children.push(...(replacement ?? [node]));
  }
  parent.children = children;
}

export const startOf = (node: Nodes): number => node.position?.start.offset ?? -1;
