import type { RootContent } from 'mdast';
import { rawHtmlOf } from './html-converter';
import type { LineStart } from './parse-range';
import type { PipelineStages } from './pipeline-stages';
import { lineStart } from './source/fence-scanner';
import { startOf } from './tree/walk-tree';

export interface FinishedPiece {
  nodes: RootContent[];
  /** Where the next piece starts. */
  next: LineStart;
}

/** Each probe converts everything since the open tag, so a tag that never closes must not be probed forever. */
const MAX_FAILED_PROBES = 8;

/**
 * Splits the nodes parsed up to `end` into pieces that no later text can change, and the tail that is
 * still open. All returned nodes have been through the tree plug-ins.
 */
export function splitIntoCuts(
  nodes: RootContent[],
  { source, end, inOpenFence }: { source: string; end: number; inOpenFence: boolean },
  stages: PipelineStages,
): { finished: FinishedPiece[]; tail: RootContent[] } {
  const finished: FinishedPiece[] = [];
  let pending: RootContent[] = [];
  let groupStart = 0;
  let tagIsOpen = false;
  let failedProbes = 0;
  for (const [index, node] of nodes.entries()) {
    if (index === 0 || !startsAfresh(node, nodes[index - 1]!, source, end)) continue;
    const group = stages.transform(nodes.slice(groupStart, index), source);
    groupStart = index;
    pending.push(...group);
    const html = rawHtmlOf(group);
    if (tagIsOpen ? html.includes('</') && failedProbes < MAX_FAILED_PROBES : html) {
      tagIsOpen = stages.converter.leavesTagOpen(pending);
      failedProbes = tagIsOpen ? failedProbes + 1 : 0;
    }
    if (tagIsOpen) continue;
    finished.push({ nodes: pending, next: { offset: startOf(node), line: node.position!.start.line } });
    pending = [];
  }
  return {
    finished,
    tail: [...pending, ...stages.transform(nodes.slice(groupStart), source, { inOpenFence })],
  };
}

/** Whether a top-level node parses the same without the text before it, and can no longer affect that text. */
function startsAfresh(node: RootContent, previous: RootContent, source: string, end: number): boolean {
  const start = startOf(node);
  if (source[start - 1] !== '\n' || /\s/.test(source[start]!)) return false;
  // "2" after a list is a paragraph only until its dot arrives.
  const lineEnd = source.indexOf('\n', start);
  if (lineEnd < 0 || lineEnd >= end) return false;
  const followsBlankLine = /^[ \t]*\r?\n$/.test(source.slice(lineStart(source, start - 1), start));
  // After indented code, the parser treats the next line as if it interrupted a paragraph.
  const followsIndentedCode = previous.type === 'code' && /\s/.test(source[startOf(previous)]!);
  return followsBlankLine && !followsIndentedCode;
}
