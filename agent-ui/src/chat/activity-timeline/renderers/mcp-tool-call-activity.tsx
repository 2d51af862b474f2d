/*
 * Shows one MCP tool call, with the server and tool named both in the title and as labelled
 * fields. Progress lines, arguments, result preview and error follow in that order, each left out
 * when it is missing.
 */
import { PlugIcon } from '../../chat-icons';
import type { McpToolCallItem } from '../activity-item';
import { ActivityKeyValue, JsonBlock } from '../activity-parts';
import type { ActivityViewProps } from '../activity-renderer';
import { useActivityLook } from '../use-activity-look';
import { ItemDisclosure } from './item-disclosure';

export function McpToolCallActivity({ item, context }: ActivityViewProps<McpToolCallItem>) {
  const { t, classes } = useActivityLook();
  // The default lets the length check below run without a guard. Arguments are compared with
  // undefined, so null or false is still printed as JSON.
  const { server, tool, progress = [] } = item;
  return (
    <ItemDisclosure context={context} icon={<PlugIcon />} title={t('mcpToolCall.called', { server, tool })}>
      <ActivityKeyValue label={t('mcpToolCall.serverLabel')}>{server}</ActivityKeyValue>
      <ActivityKeyValue label={t('mcpToolCall.toolLabel')}>{tool}</ActivityKeyValue>
      {progress.length > 0 && (
        <div className={classes('mutedStack')}>
          {progress.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever appended
            <p key={index}>{line}</p>
          ))}
        </div>
      )}
      {item.arguments !== undefined && <JsonBlock value={item.arguments} />}
      {item.resultPreview && <div className={classes('resultPreview')}>{item.resultPreview}</div>}
      {item.error && <div className={classes('errorText')}>{item.error}</div>}
    </ItemDisclosure>
  );
}
