/*
 * Replaces a long plain-text paste with a single tag that carries the text. The paste handler
 * first passes the cases it doesn't want back to the editor, then offers the paste to the host's
 * `onLongTextPaste`. Unless that callback returns a truthy value, the handler inserts the tag at
 * the selection itself.
 */
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { longTextLabel, longTextSettings } from './long-text-settings';
import { LongTextTagView } from './long-text-tag-view';
import type { LongTextPasteInfo, TagConfigs } from './tag-config';
import { createTagNode, holdsTagElement, textAttribute } from './tag-node';

const PASTE_KEY = new PluginKey('drux-material-rich-text-area-long-text-paste');

export function createLongTextTagExtension(getConfigs: () => TagConfigs) {
  return createTagNode({
    name: 'longTextTagSlot',
    element: 'long-text-tag-slot',
    attributes: {
      content: textAttribute('content', 'data-content'),
      label: textAttribute('label', 'data-label'),
    },
    view: ({ node: { attrs } }) => (
      <LongTextTagView
        content={attrs.content}
        label={attrs.label}
        settings={longTextSettings(getConfigs())}
      />
    ),
  }).extend({
    addProseMirrorPlugins() {
      const { editor, type } = this;
      const plugin = new Plugin({
        key: PASTE_KEY,
        props: {
          handlePaste(view, event, slice) {
            // Content copied from a Sender keeps its tags, which its plain text would lose.
            if (holdsTagElement(event.clipboardData?.getData('text/html') ?? '')) return false;
            const settings = longTextSettings(getConfigs());
            const { maxLength } = settings;
            const pasted = event.clipboardData?.getData('text/plain') ?? '';
            // The limit is inclusive: with 5000, a paste of 5000 characters stays text and one of
            // 5001 becomes a tag. A clipboard that holds files is left to the editor, whatever
            // text comes with it.
            if (
              !getConfigs().longTextPasteConfig ||
              event.clipboardData?.files.length ||
              pasted.length <= maxLength
            )
              return false;

            // `view.state` is read when this runs, so a host that calls it later replaces the
            // selection of that moment. If the host passes new content without a label, the label
            // is derived from that content.
            const insertLongTextTag: LongTextPasteInfo['insertLongTextTag'] = (attributes = {}) => {
              const { content = pasted, label = longTextLabel(content, settings) } = attributes;
              view.dispatch(
                view.state.tr
                  .replaceSelectionWith(type.create({ ...attributes, content, label }))
                  .scrollIntoView(),
              );
            };
            const label = longTextLabel(pasted, settings);
            const isHandled = settings.onLongTextPaste?.({
              content: pasted,
              maxLength,
              label,
              event,
              slice,
              editor,
              insertLongTextTag,
            });
            // A callback that inserts the tag itself must return true, or a second tag follows
            // here.
            if (!isHandled) insertLongTextTag();
            return true;
          },
        },
      });
      return [plugin];
    },
  });
}
