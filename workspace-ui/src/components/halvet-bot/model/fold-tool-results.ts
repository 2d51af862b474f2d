import type { HalvetBotPart, ToolResultPart } from './bot-message';

/** Moves each tool result into the tool call with the same id. A result without a call stays where it is. */
export function foldToolResults(parts: readonly HalvetBotPart[]): HalvetBotPart[] {
  const callIds = new Set<string>();
  const results = new Map<string, ToolResultPart>();
  for (const part of parts) {
    if (part.type === 'tool') callIds.add(part.id);
    if (part.type === 'tool_result') results.set(part.id, part);
  }
  return parts
    .filter((part) => part.type !== 'tool_result' || !callIds.has(part.id))
    .map((part) => {
      if (part.type !== 'tool') return part;
      const result = results.get(part.id);
      if (!result) return part;
      return {
        ...part,
        output: result.output,
        results: result.results ?? part.results,
        tasks: result.tasks ?? part.tasks,
        status: result.isError ? 'error' : 'completed',
      };
    });
}
