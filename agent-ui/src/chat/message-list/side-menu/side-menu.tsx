/*
 * Renders the side menu of a message list. The outer component remounts the inner one for each
 * conversation; the inner one indexes the item keys, builds the controller from them and passes
 * both down. From there either the caller's `render` takes over, or a navigation landmark shows
 * the marker rail, or a single placeholder marker when there are no items.
 */
import './side-menu.css';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { classNames } from '@ui-base/text/class-names';
import { useState } from 'react';
import { useAgenticTranslation } from '../../texts/agentic-locale';
import { listKeyIdentity, useKeyIndex } from '../list-keys';
import { MarkerRail } from './marker-rail';
import type { SideMenuProps } from './side-menu-props';
import { useSideMenuController } from './use-side-menu-controller';

/** A narrow rail with one marker for each message, for jumping through a conversation. */
export function ChatMessageListSideMenu<Item>(props: SideMenuProps<Item>) {
  // A changed `navigationKey` changes the React key, so the active, hovered and pending state of
  // the previous conversation is dropped. Without one the key stays constant and the state carries
  // over.
  return <SideMenu key={listKeyIdentity(props.navigationKey ?? '')} menu={props} />;
}

function SideMenu<Item>({ menu }: { menu: SideMenuProps<Item> }) {
  const { getPrefixCls } = useViewerConfig();
  const t = useAgenticTranslation('messageList');
  const keys = useKeyIndex(menu.items, menu.getItemKey);
  const controller = useSideMenuController(menu, keys);
  const block = getPrefixCls('message-list-chat-message-list-side-menu');
  // The hooks above have already run, so switching between custom and built-in rendering keeps
  // their order. The custom branch also replaces the empty state, which `render` must then handle
  // itself.
  if (menu.render) {
    return (
      <div
        className={classNames(menu.className, `${block}-appearance-1`)}
        style={menu.style}
        data-chat-message-list-side-menu=""
        data-custom="true"
        data-side={controller.side}
      >
        {menu.render(controller)}
      </div>
    );
  }
  // While the menu is active, `aria-disabled` evaluates to undefined, which leaves the attribute
  // out instead of writing "false".
  return (
    <nav
      className={classNames(`${block}-navigator`, menu.className)}
      style={menu.style}
      aria-label={menu.ariaLabel ?? t('aria.messageNavigation')}
      aria-disabled={!controller.active || undefined}
      data-chat-message-list-side-menu=""
      data-side={controller.side}
    >
      {menu.items.length ? (
        <MarkerRail menu={menu} controller={controller} keys={keys} block={block} />
      ) : (
        <EmptyRail menu={menu} block={block} />
      )}
    </nav>
  );
}

/**
 * Without an `emptyState` the marker is mere decoration and hidden from assistive technology. With
 * one it becomes a button that shows the content on hover or focus.
 */
function EmptyRail<Item>({ menu, block }: { menu: SideMenuProps<Item>; block: string }) {
  const { getPrefixCls } = useViewerConfig();
  const t = useAgenticTranslation('messageList');
  const [open, setOpen] = useState(false);
  const markerClass = `${block}-marker ${block}-empty-marker`;
  if (!menu.emptyState) {
    return (
      <span className={markerClass} aria-hidden="true">
        <span />
      </span>
    );
  }
  const previewClass = getPrefixCls('message-list-components-side-menu-default-side-menu-appearance-1');
  return (
    <>
      <button
        type="button"
        className={markerClass}
        aria-label={t('aria.noMessages')}
        disabled={menu.active === false}
        onPointerEnter={() => setOpen(true)}
        onPointerLeave={() => setOpen(false)}
        onFocus={() => setOpen(true)}
        onBlur={() => setOpen(false)}
      >
        <span />
      </button>
      {open && (
        <div
          role="tooltip"
          className={`${block}-preview ${previewClass}`}
          data-chat-message-list-side-menu-preview=""
        >
          <div className={`${block}-empty-content`}>{menu.emptyState}</div>
        </div>
      )}
    </>
  );
}
