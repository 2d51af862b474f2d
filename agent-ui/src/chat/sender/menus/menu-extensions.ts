/*
 * Builds the Tiptap extensions that watch for trigger characters and keep each menu's open state,
 * query and range in a ProseMirror plug-in. They draw nothing: `render` only forwards key presses
 * to the list stored in `lists` under the menu's name. Other code reads a plug-in's state through
 * `MENU_KEYS`.
 */
import { type Editor, Extension, type Extensions, type Range } from '@tiptap/core';
import { Mention } from '@tiptap/extension-mention';
import { type EditorState, PluginKey } from '@tiptap/pm/state';
import { Suggestion } from '@tiptap/suggestion';
import type { MenuConfigs, MenuListHandle } from './menu-config';

export type MenuName = keyof MenuConfigs;

/** The open lists, by menu. The suggestion plug-ins hand their keys to them. */
export type MenuLists = Partial<Record<MenuName, MenuListHandle | null>>;

export interface MenuState {
  active: boolean;
  query: string | null;
  range: Range;
}

export const MENU_KEYS: Record<MenuName, PluginKey<MenuState>> = {
  mentionConfig: new PluginKey('drux-material-rich-text-area-mention-suggestion'),
  slashCommandConfig: new PluginKey('drux-material-rich-text-area-slash-command-suggestion'),
  commandPanelConfig: new PluginKey('drux-material-rich-text-area-command-panel-suggestion'),
};

/**
 * A menu whose plug-in isn't installed has no state, so it counts as inactive.
 */
export const isMenuActive = (state: EditorState): boolean =>
  Object.values(MENU_KEYS).some((key) => key.getState(state)?.active);

/** Which menus exist, and their trigger characters, are fixed here. Everything else is read when needed. */
export function createMenuExtensions(getConfigs: () => MenuConfigs, lists: MenuLists): Extensions {
  const suggestion = (editor: Editor, name: MenuName, defaultChar: string) => {
    const config = getConfigs()[name];
    // An empty config object counts as no menu. The empty array disappears in the callers' `flat`.
    if (!config || !Object.keys(config).length) return [];
    return Suggestion({
      editor,
      pluginKey: MENU_KEYS[name],
      char: config.char ?? defaultChar,
      // Chinese has no spaces, so the trigger must work after any character.
      allowedPrefixes: null,
      // The callback is looked up on each check, so a replaced config takes effect without new
      // plug-ins. The command panel has no such callback and may open at any trigger.
      shouldShow: (context) =>
        name === 'commandPanelConfig' || (getConfigs()[name]?.shouldShow?.(context) ?? true),
      // Without a mounted list the key is reported as not handled, and the editor processes it as
      // usual.
      render: () => ({ onKeyDown: ({ event }) => lists[name]?.onKeyDown(event) ?? false }),
    });
  };
  return [
    Mention.extend({
      // This replaces the plug-ins that Mention would add itself, because `this.parent` isn't
      // called.
      addProseMirrorPlugins() {
        return [
          suggestion(this.editor, 'mentionConfig', '@'),
          suggestion(this.editor, 'slashCommandConfig', '/'),
        ].flat();
      },
    }),
    Extension.create({
      name: 'commandPanelSlot',
      addProseMirrorPlugins() {
        return [suggestion(this.editor, 'commandPanelConfig', '/')].flat();
      },
    }),
  ];
}
