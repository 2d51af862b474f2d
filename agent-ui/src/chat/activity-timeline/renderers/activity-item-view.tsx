/*
 * Picks the view for one item. A caller's renderer comes first, then the guards are tried in turn,
 * and what none of them accepts goes to the generic view.
 */
import { isCommand, isFileChange, isMcpToolCall, isReasoning, isWebSearch } from '../activity-item';
import type { ActivityRenderer, ActivityRendererContext } from '../activity-renderer';
import { CommandActivity } from './command-activity';
import { FileChangeActivity } from './file-change-activity';
import { GenericActivity } from './generic-activity';
import { McpToolCallActivity } from './mcp-tool-call-activity';
import { ReasoningActivity } from './reasoning-activity';
import { WebSearchActivity } from './web-search-activity';

/** Renders an item through the caller's renderer, else by its kind. A malformed item is shown as a generic one. */
export function ActivityItemView({
  context,
  renderer,
}: {
  context: ActivityRendererContext;
  renderer?: ActivityRenderer;
}) {
  const { item } = context;
  // Called as a function, not mounted as a component, so any hooks the renderer uses belong to
  // this component and must stay the same between renders.
  if (renderer) return renderer(context);
  if (isCommand(item)) return <CommandActivity item={item} context={context} />;
  if (isFileChange(item)) return <FileChangeActivity item={item} context={context} />;
  if (isMcpToolCall(item)) return <McpToolCallActivity item={item} context={context} />;
  if (isWebSearch(item)) return <WebSearchActivity item={item} context={context} />;
  if (isReasoning(item)) return <ReasoningActivity item={item} />;
  // Reached by custom types and by items whose fields don't fit their type.
  return <GenericActivity item={item} context={context} />;
}
