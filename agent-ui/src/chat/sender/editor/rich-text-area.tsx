/*
 * Renders the editor and its suggestion menus, and exposes the imperative handle. One controller
 * lives as long as the component and links React to the editor: each render hands it the newest
 * props and the current editor, and callbacks built once read from there. The editor itself is
 * rebuilt when its options change, which happens with a new `extensions` array or block class.
 */
import './rich-text-area.css';
import '../tags/tags.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { EditorContent, useEditor } from '@tiptap/react';
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, useEffect, useImperativeHandle, useMemo, useState } from 'react';
import { MENU_KEYS, type MenuName } from '../menus/menu-extensions';
import { SuggestionMenu } from '../menus/suggestion-menu';
import { SenderEditorController } from './editor-controller';
import { createEditorOptions } from './editor-options';
import type { RichTextAreaProps } from './rich-text-area-props';

const MENU_NAMES = Object.keys(MENU_KEYS) as MenuName[];
const DEFAULT_LINE_HEIGHT = 26;
const VERTICAL_PADDING = 6;

/** The editing surface of the message input: text, lists, inline tags and suggestion menus. */
export function RichTextArea(props: RichTextAreaProps) {
  const {
    ref,
    extensions,
    immediatelyRender = false,
    disabled,
    placeholder,
    ariaLabel,
    className,
    style,
  } = props;
  const block = useBlockClass('sender-richTextArea');
  const [controller] = useState(() => new SenderEditorController(props));
  // Assigned during render, before the editor is created, so its callbacks find current props.
  controller.props = props;
  const options = useMemo(
    () => createEditorOptions(controller, block, extensions),
    [controller, block, extensions],
  );
  const editor = useEditor({ ...options, immediatelyRender }, [options]);
  controller.editor = editor;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor reads both texts when it redraws
  useEffect(() => {
    // `false` suppresses the update event, so a change of `disabled` isn't reported as an edit.
    // The call also makes the view redraw its attributes and placeholder.
    if (editor && !editor.isDestroyed) editor.setEditable(!disabled, false);
  }, [editor, disabled, placeholder, ariaLabel]);

  useImperativeHandle(
    ref,
    () => ({
      getValue: () => controller.getValue(),
      // A function receives the current value and returns the next one.
      setValue: (value) =>
        controller.setValue(typeof value === 'function' ? value(controller.getValue()) : value),
      getEditor: () => controller.editor,
      clearStack: () => controller.clearStack(),
    }),
    [controller],
  );

  // Without `immediatelyRender` there is no editor in the first render. This return must stay
  // below the hooks, whose order may not change.
  if (!editor) return null;
  return (
    <>
      <EditorContent
        editor={editor}
        className={classNames(block, className)}
        style={{ ...heights(props), ...style }}
      />
      {MENU_NAMES.map((name) => (
        <SuggestionMenu key={name} name={name} editor={editor} configs={props} lists={controller.menuLists} />
      ))}
    </>
  );
}

function heights({ lineHeight = 0, minRows = 2, maxRows = 5 }: RichTextAreaProps): CSSProperties {
  const line = lineHeight > 0 ? lineHeight : DEFAULT_LINE_HEIGHT;
  // With the defaults, 2 rows give 2 * 26 + 6 = 58 pixels and 5 rows give 136. A count of zero or
  // less sets no limit.
  const height = (rows: number) => (rows > 0 ? rows * line + VERTICAL_PADDING : undefined);
  // Reversed limits are exchanged: `minRows` 6 and `maxRows` 3 act as 3 and 6. A `maxRows` of zero
  // means no maximum, so it isn't exchanged.
  const isSwapped = maxRows > 0 && minRows > maxRows;
  return {
    minHeight: height(isSwapped ? maxRows : minRows),
    maxHeight: height(isSwapped ? minRows : maxRows),
    '--agentic-sender-rich-textarea-line-height': `${line}px`,
  } as CSSProperties;
}
