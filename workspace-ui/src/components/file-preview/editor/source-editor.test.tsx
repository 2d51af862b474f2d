/*
 * Tests `SourceEditor` through a mounted view. Edits are dispatched as transactions, and the
 * results are read from the document, the `onChange` calls and the marked lines in the DOM. The
 * offsets in the tests refer to `DRAFT`, unless a test opens its own text.
 */
import { redo, undo } from '@codemirror/commands';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setComposing } from './annotation-ranges';
import type { CodeEditorProps } from './code-editor-props';
import { SourceEditor } from './source-editor';

/**
 * 'two' is at 5–8, 'fares' starts at 9, and 'three' is at both 16 and 22.
 */
const DRAFT = 'one\n\ntwo fares\n\nthree three';
/**
 * One wording that occurs once, one that occurs twice and one that is absent, so at first only
 * 'two' is marked.
 */
const ANNOTATIONS = ['two', 'three', 'four'].map((matchText) => ({ matchText, description: '' }));

function open(options: Partial<CodeEditorProps> = {}) {
  const onChange = vi.fn();
  const editor = new SourceEditor(document.body, {
    draft: DRAFT,
    annotations: ANNOTATIONS,
    onChange,
    ...options,
  });
  const { view } = editor;
  onTestFinished(() => view.destroy());
  return {
    editor,
    view,
    onChange,
    text: () => view.state.doc.toString(),
    edit: (from: number, to: number, insert = '') => view.dispatch({ changes: { from, to, insert } }),
    marked: () =>
      [...view.dom.querySelectorAll('.kx-file-preview__annotation-line')].map((line) => line.textContent),
  };
}

test('a late draft never overwrites newer typing, and a foreign one replaces the text for good', () => {
  const { editor, view, edit, text, onChange } = open({ draft: '' });
  edit(0, 0, 'a');
  edit(1, 1, 'b');
  // The echo of the first edit, arriving after the second.
  editor.setDraft('a');
  expect(text()).toBe('ab');

  editor.setDraft('other\r\n');
  // The replacement isn't in the history, and it has removed the typed text, so undo has nothing
  // left to take back.
  undo(view);
  expect(text()).toBe('other\n');
  expect(onChange.mock.calls).toEqual([['a'], ['ab']]);
});

test('only a passage that occurs once is marked, and typing at its edges stays outside', () => {
  const { edit, marked } = open();
  // The later offset goes first, so that 5 is still the start of 'two' in the next edit.
  edit(8, 8, '\nafter');
  edit(5, 5, 'before\n');
  expect(marked()).toEqual(['two']);
});

test('a mark goes with its passage, and follows undo and redo', () => {
  const { view, edit, marked } = open();
  edit(5, 8);
  expect(marked()).toEqual([]);
  undo(view);
  expect(marked()).toEqual(['two fares']);
  redo(view);
  expect(marked()).toEqual([]);
});

test.each([
  ['二', ['二 fares']],
  ['', []],
])('a passage that a composition replaces by "%s"', (composed, expected) => {
  const { view, edit, marked } = open();
  // Dispatched directly, so the test needs no composition events and no wait for the delay after
  // them.
  view.dispatch({ effects: setComposing.of(true) });
  // Leaves the passage empty at 5–5. Text inserted there becomes the passage; without any, the end
  // of the composition drops it.
  edit(5, 8);
  edit(5, 5, composed);
  view.dispatch({ effects: setComposing.of(false) });
  expect(marked()).toEqual(expected);
});

test('replacing the whole text finds the passages again', () => {
  const { edit, marked } = open();
  // Now 'four' and 'three' occur once each, and 'two' is gone.
  edit(0, DRAFT.length, 'four\n\nthree');
  expect(marked()).toEqual(['four', 'three']);
});

test.each([
  ['no annotation', undefined, 0],
  ['a wording', 'two', 5],
  ['an ambiguous wording', 'three', 0],
  ['a locator', { locate: (text: string) => text.indexOf('fares') }, 9],
])('the cursor starts by %s', (_, initialAnnotation, position) => {
  // A wording that can't be located leaves the cursor at 0. So does having no initial annotation,
  // although the view then scrolls to the first marked line.
  expect(open({ initialAnnotation }).view.state.selection.main.head).toBe(position);
});

test('the suffix is shown but is no part of the text', () => {
  const { view, edit, onChange } = open({ draft: 'a', readOnlySuffix: 'fixed' });
  // Types at the end of the document, right where the suffix is attached.
  edit(1, 1, 'b');
  expect(view.dom.querySelector('.kx-file-preview__editor-suffix')?.textContent).toBe('fixed');
  expect(onChange).toHaveBeenLastCalledWith('ab');
});
