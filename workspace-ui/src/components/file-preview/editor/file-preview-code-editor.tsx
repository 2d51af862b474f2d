/*
 * Hosts a `SourceEditor` in React. The editor is created once per mount and kept in state; effects
 * then pass later props on to it, while its edits go up through `onChange` and come back as
 * `draft`. Highlighting loads separately, so a failure there only adds a notice below the editor.
 */
import '@agent-ui/syntax/token-colors.css';
import './file-preview-code-editor.css';
import { loadSyntaxGrammar } from '@agent-ui/syntax/highlighter';
import { resolveSyntaxLanguage } from '@agent-ui/syntax/syntax-language';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { usePreviewTexts } from '../model/preview-texts';
import { RetryNotice } from '../states/retry-notice';
import type { CodeEditorProps } from './code-editor-props';
import { SourceEditor } from './source-editor';
import { createTokenHighlighter } from './token-highlighter';

export function FilePreviewCodeEditor(props: CodeEditorProps) {
  const { draft, annotations, initialAnnotation, readOnlySuffix, source, saving } = props;
  const text = usePreviewTexts();
  const host = useRef<HTMLDivElement>(null);
  // State instead of a ref, because the effects below need another render once the editor exists.
  const [editor, setEditor] = useState<SourceEditor>();
  // The editor takes this function only at its creation, so it has to stay valid while the props
  // change.
  const onChange = useStableCallback(props.onChange);
  const registerHandle = useStableCallback(props.onHandleChange);
  const language = resolveSyntaxLanguage(source);
  const { failure, retry } = useHighlighting(editor, language);

  // biome-ignore lint/correctness/useExhaustiveDependencies: created once; the effects below keep it up to date
  useLayoutEffect(() => {
    const created = new SourceEditor(host.current!, {
      draft,
      annotations,
      initialAnnotation,
      readOnlySuffix,
      onChange,
    });
    setEditor(created);
    // The control that started a repair has gone with its dashboard, leaving the focus on an ancestor.
    if (created.takesFocus || document.activeElement?.contains(created.view.dom)) created.view.focus();
    return () => created.view.destroy();
  }, []);
  // Runs before the browser paints, so the text is already read-only in the first frame of a save.
  useLayoutEffect(() => editor?.setEditability(saving, text.editor), [editor, saving, text.editor]);
  // Each edit comes back here as the new draft. The editor itself tells such an echo from a
  // foreign text.
  useEffect(() => editor?.setDraft(draft), [editor, draft]);
  useEffect(() => {
    if (!editor) return;
    registerHandle({ showLine: (line) => editor.showLine(line), focus: () => editor.view.focus() });
    // Withdraws the handle, so the owner doesn't call into a destroyed view.
    return () => registerHandle(null);
  }, [editor, registerHandle]);
  // Annotations are compared by identity. The first run passes those from the creation and does
  // nothing, but an array rebuilt on every render would start a new search each time.
  useEffect(() => editor?.setMarks(annotations, readOnlySuffix), [editor, annotations, readOnlySuffix]);

  return (
    <>
      <div ref={host} className="kx-file-preview__code-editor" data-language={language} />
      {failure && <RetryNotice title={text.highlightFailed} failure={failure} onRetry={retry} />}
    </>
  );
}

/** Loads the language's grammar into the editor. After a failure the text stays editable without colours. */
function useHighlighting(editor: SourceEditor | undefined, language: string) {
  const [failure, setFailure] = useState<{ error: unknown }>();
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt loads the grammar again
  useEffect(() => {
    if (!editor) return;
    // Goes false when the language changes, on a retry and on unmount, so a slow load can't touch
    // the editor or the notice any more.
    let isLatest = true;
    // The wrapper object makes even a rejection with undefined count as a failure.
    const fail = (error: unknown) => isLatest && setFailure({ error });
    setFailure(undefined);
    // Removes the colours of the previous language while the next grammar loads.
    editor.setHighlighting([]);
    loadSyntaxGrammar(language).then((grammar) => {
      // A language without a grammar is no failure; its text just stays plain.
      if (grammar && isLatest) editor.setHighlighting(createTokenHighlighter(language));
    }, fail);
    return () => {
      isLatest = false;
    };
  }, [editor, language, attempt]);
  return { failure, retry: () => setAttempt(attempt + 1) };
}
