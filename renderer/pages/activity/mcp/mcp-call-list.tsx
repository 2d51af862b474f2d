/*
 * Maps tool calls to cards in the given order and takes each card's open state from the caller's
 * fold.
 */
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import type { McpCallRecord } from '@shared/hollowmere';
import { McpCallCard } from './mcp-call-card';

interface McpCallListProps {
  calls: readonly McpCallRecord[];
  kind: 'action' | 'read' | 'write';
  tagColor?: string;
  fold: FoldOf;
}

export const McpCallList = ({ calls, kind, tagColor, fold }: McpCallListProps) =>
  calls.map((call, index) => {
    // The index stands in for a missing toolId, as in 'read:2:quorindale_find', so such a key
    // holds only while the call keeps its position. The kind separates lists that share one fold.
    const key = `${kind}:${call.toolId ?? index}:${call.toolName}`;
    const { isOpen, onToggle } = fold(key);
    return (
      <McpCallCard
        key={key}
        callKey={key}
        call={call}
        tagColor={tagColor}
        isExpanded={isOpen}
        onToggle={onToggle}
      />
    );
  });
