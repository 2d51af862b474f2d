/*
 * Lists the catalog items as buttons and marks the one whose id is `selectedId`. The selection
 * belongs to the caller: a click passes the item to `onSelect` and then scrolls the surrounding
 * container to the top.
 */
import '@ui-base/theme/selection-bar.css';
import { AgentConnectIcon } from '../agent-connect-icon';
import type { AgentConnectItem } from '../catalog/agent-connect-catalog';
import { findScrollContainer, trackScrollContainerHeight } from './scroll-container';

interface AgentConnectListProps {
  items: AgentConnectItem[];
  selectedId: string;
  docsBase: string;
  onSelect(item: AgentConnectItem): void;
}

export function AgentConnectList({ items, selectedId, docsBase, onSelect }: AgentConnectListProps) {
  // Takes the clicked button because the scroll container is looked up in the DOM, starting from
  // the enclosing `ul`. If none is found, nothing is scrolled.
  const select = (item: AgentConnectItem, button: HTMLElement) => {
    onSelect(item);
    // The list is sticky, so the new guide would otherwise open at the old one's scroll position.
    findScrollContainer(button.closest('ul')!)?.scrollTo({ top: 0 });
  };
  // The ref callback is the same function on each render, so React does not detach and attach it
  // again when the selection changes.
  return (
    <ul ref={trackScrollContainerHeight} className="kx-agent-connect__list">
      {items.map((item) => (
        <li key={item.id}>
          <button
            type="button"
            className="kx-agent-connect__item kx-selection-row kx-selection-bar"
            aria-pressed={item.id === selectedId}
            onClick={({ currentTarget }) => select(item, currentTarget)}
          >
            <AgentConnectIcon asset={item.icon} docsBase={docsBase} className="kx-agent-connect__item-icon" />
            <span className="kx-agent-connect__item-name">{item.name}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
