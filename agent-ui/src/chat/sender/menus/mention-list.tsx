/*
 * Shows the mention items that match the query and lets the user pick one by mouse or keyboard.
 * The list is filtered again on each render, while `useActiveItem` tracks the active index and
 * hands an accepted index back, which is turned into an item for `command`. A host can replace
 * single rows or the whole list.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import type { Editor } from '@tiptap/core';
import { classNames } from '@ui-base/text/class-names';
import { Fragment, type Ref } from 'react';
import { filterMentionItems } from './filter-items';
import type { MentionConfig, MentionItem, MenuListHandle } from './menu-config';
import { useActiveItem } from './use-active-item';

interface MentionListProps {
  ref?: Ref<MenuListHandle>;
  editor: Editor;
  config: MentionConfig;
  query: string;
  command(item: MentionItem): void;
}

export function MentionList({ ref, editor, config, query, command }: MentionListProps) {
  const block = useBlockClass('sender-rich-text-area-extension');
  const items = filterMentionItems(config.option, query);
  // These double as React keys, so items need distinct values, or distinct labels where they have
  // no value.
  const keys = items.map(({ value, label }) => value ?? label);
  // The reset key joins the query and the item keys, so the first item also becomes active again
  // when the options change under the same query.
  const { listRef, active, handlersOf } = useActiveItem({
    ref,
    enabled: [...items.keys()],
    resetKey: [query, ...keys].join('\n'),
    accept: (index) => command(items[index]!),
  });

  // The early returns must stay below the hooks, which React needs in the same order on each
  // render. A custom `render` still gets keyboard choice, because the key handler is registered
  // above.
  if (config.render) return config.render({ editor, query, items, command });
  if (!items.length) return null;
  return (
    <div ref={listRef} role="listbox" className={`${block}--mention-list`}>
      {items.map((item, index) => {
        const key = keys[index]!;
        const className = classNames(`${block}--mention-list-item`, index === active && `${block}--active`);
        const handlers = handlersOf(index);
        if (config.renderItem) {
          return (
            <Fragment key={key}>{config.renderItem(item, { ...handlers, key, index, className })}</Fragment>
          );
        }
        return (
          <div
            key={key}
            role="option"
            tabIndex={-1}
            aria-selected={index === active}
            className={className}
            {...handlers}
          >
            {config.renderIcon?.(item, `${block}--icon`)}
            <span className={`${block}--label`}>{item.label}</span>
          </div>
        );
      })}
    </div>
  );
}
