import { translate } from '@workspace-ui/i18n/translate';
import type { AgentConnectItem } from '../catalog/agent-connect-catalog';

// These items count as overseas services even when the catalog doesn't say so.
const OVERSEAS_BY_DEFAULT = ['codex', 'claude-code'];

/** Adds the "Outside China" tag to an item that should show it. */
export function withOverseasTag(item: AgentConnectItem, showOverseasTag?: boolean): AgentConnectItem {
  const mode = item.overseas ?? (OVERSEAS_BY_DEFAULT.includes(item.id) ? 'default' : undefined);
  const isShown = mode !== undefined && (showOverseasTag ?? mode === 'default');
  const tag = translate('overseas', '境外');
  return isShown && !item.tags.includes(tag) ? { ...item, tags: [...item.tags, tag] } : item;
}
