/*
 * Connects a suggestion plug-in to the React list that shows its matches. The plug-in's state
 * decides whether the menu is open and supplies the query and range. The list registers its key
 * handler in the shared `lists` object, where the plug-in finds it. A chosen item goes to the
 * config's `onSelect` together with the editor and range.
 */
import type { Editor } from '@tiptap/core';
import { useEditorState } from '@tiptap/react';
import { exitSuggestion } from '@tiptap/suggestion';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { POSITION_TRACKER_KEY } from '../editor/position-tracker';
import { CommandPanelList } from './command-panel-list';
import { MentionList } from './mention-list';
import type { MenuConfigs, MenuListHandle } from './menu-config';
import { MENU_KEYS, type MenuLists, type MenuName } from './menu-extensions';
import { MenuPopup } from './menu-popup';
import type { MenuAnchor } from './place-menu';

interface SuggestionMenuProps {
  name: MenuName;
  editor: Editor;
  configs: MenuConfigs;
  lists: MenuLists;
}

const MENTION_GAP = 6;
const PANEL_GAP = 8;

/** Renders a menu while its suggestion plug-in is active. */
export function SuggestionMenu({ name, editor, configs, lists }: SuggestionMenuProps) {
  const isVisible = useSurfaceActive();
  const suggestion = useEditorState({
    editor,
    selector: () => {
      const state = MENU_KEYS[name].getState(editor.state);
      if (!state?.active) return null;
      // The visible range is selected only so that the menu is placed again when the editor scrolls.
      return {
        query: state.query ?? '',
        range: state.range,
        visible: POSITION_TRACKER_KEY.getState(editor.state),
      };
    },
  });
  // This check stands after the hooks and before any use of `editor.view`, which isn't available
  // once the editor is destroyed.
  if (!suggestion || !isVisible || editor.isDestroyed) return null;

  const { query, range } = suggestion;
  // React passes the handle on mount and null on unmount, so a closed menu no longer receives
  // keys.
  const register = (list: MenuListHandle | null) => {
    lists[name] = list;
  };
  // The popup calls this at each placement, so the coordinates are measured afresh instead of
  // being kept from the render.
  const getAnchor = (): MenuAnchor => {
    // The document may have become shorter than the stored range. With a range start of 12 and a
    // content size of 9, position 9 is measured, because a position outside the document can
    // throw.
    const caret = editor.view.coordsAtPos(Math.min(range.from, editor.state.doc.content.size));
    if (name !== 'commandPanelConfig') return { rect: caret, gap: MENTION_GAP };
    // If the host's function returns null, the panel falls back to the caret and keeps its own
    // width.
    const element = configs[name]?.getAnchorElement?.(editor);
    return {
      rect: element?.getBoundingClientRect() ?? caret,
      gap: configs[name]?.gap ?? PANEL_GAP,
      matchWidth: !!element,
    };
  };

  return (
    <MenuPopup
      editorElement={editor.view.dom}
      getAnchor={getAnchor}
      onDismiss={() => exitSuggestion(editor.view, MENU_KEYS[name])}
    >
      {name === 'commandPanelConfig' ? (
        <CommandPanelList
          ref={register}
          config={configs[name] ?? {}}
          query={query}
          onSelect={(item, group) => configs[name]?.onSelect?.(item, { editor, range, group })}
        />
      ) : (
        <MentionList
          ref={register}
          editor={editor}
          config={configs[name] ?? {}}
          query={query}
          command={(item) => configs[name]?.onSelect?.(item, { editor, range })}
        />
      )}
    </MenuPopup>
  );
}
