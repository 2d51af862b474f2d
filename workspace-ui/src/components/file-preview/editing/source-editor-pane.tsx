/*
 * Chooses what stands in the editor's place: a load error with a way out, a loading state, or the
 * editing surface. The document comes from the session and the editor's code from
 * `useEditorModule`, and the surface waits for both. If the code fails to load, a plain text area
 * takes over. Both editors show the session's `draft` and report changes to `session.updateDraft`,
 * so a retry that succeeds can swap one for the other without losing text.
 */
import './source-editor-pane.css';
import { Button } from '@ui-base/controls/primitives/button';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { useState } from 'react';
import type { CodeEditorProps } from '../editor/code-editor-props';
import type { PreviewSource } from '../model/preview-source';
import { usePreviewTexts } from '../model/preview-texts';
import { RetryNotice } from '../states/retry-notice';
import { PreviewLoadingState } from '../states/state-views';
import { SaveProblem } from './save-problem';
import { useEditorModule } from './use-editor-module';
import type { PreviewEditing } from './use-preview-editing';
import { useSaveShortcut } from './use-save-shortcut';

interface SourceEditorPaneProps {
  source: PreviewSource;
  editing: PreviewEditing;
  onCancel(): void;
  /**
   * Passed to the code editor alone. The text area gives out no handle, which is why
   * `useEditingFocus` looks it up by its class name.
   */
  onHandleChange: CodeEditorProps['onHandleChange'];
}

export function SourceEditorPane(props: SourceEditorPaneProps) {
  const { source, editing, onCancel, onHandleChange } = props;
  const text = usePreviewTexts();
  // The editor's code loads beside the draft.
  const { Editor, failure, retry } = useEditorModule();
  // True from a pointer press until an unhandled Tab or until focus leaves the pane; a blur
  // towards an element inside the pane keeps it. When false, `|| undefined` drops the data
  // attribute altogether, so its mere presence can be matched.
  const [hasPointerFocus, setPointerFocus] = useState(false);
  // An empty path falls back to the file name: path '' with 'a.txt' gives the identity 'a.txt'. A
  // failed editor load enables the event too, since the text area is then what the user sees.
  const exposureRef = useExposureEvent('file_preview_source_show', {
    identity: source.path || source.fileName,
    enabled: Boolean(Editor || failure),
  });
  const { phase, draft, document, busy, session } = editing;
  // Called before the early returns below, since React needs the same hooks in the same order on
  // each render.
  useSaveShortcut(session.save);

  // Tested before the missing document, because a failed load that left no document would
  // otherwise look like one still in progress.
  if (phase === 'load-failed') {
    return (
      <div className="kx-file-preview__state">
        <ErrorContent
          title={text.loadFailed}
          description={errorMessageText(editing.loadError)}
          actions={
            <Button size="small" className="kx-file-preview__button" onClick={onCancel}>
              {text.leaveEditing}
            </Button>
          }
        />
      </div>
    );
  }
  // A failure counts as ready here. It also stays set while a retry runs, so the text area isn't
  // replaced by the loading state in the middle of typing.
  if (!document || !(Editor || failure)) return <PreviewLoadingState />;

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only notes how the editor inside got the focus
    <div
      ref={exposureRef}
      className="kx-file-preview__editor"
      data-pointer-focus={hasPointerFocus || undefined}
      onPointerDown={() => setPointerFocus(true)}
      onKeyDown={(event) => {
        // A Tab that the editor hasn't taken as an indent moves the focus.
        if (event.key === 'Tab' && !event.defaultPrevented) setPointerFocus(false);
      }}
      onBlur={({ currentTarget, relatedTarget }) =>
        !currentTarget.contains(relatedTarget) && setPointerFocus(false)
      }
    >
      <SaveProblem source={source} editing={editing} />
      {Editor ? (
        <Editor
          draft={draft}
          annotations={document.annotations}
          initialAnnotation={editing.initialAnnotation}
          readOnlySuffix={document.readOnlySuffix}
          source={source}
          saving={busy}
          onChange={session.updateDraft}
          onHandleChange={onHandleChange}
        />
      ) : (
        <>
          <textarea
            className="kx-file-preview__textarea"
            aria-label={text.editor}
            spellCheck={false}
            readOnly={busy}
            value={draft}
            onChange={(event) => session.updateDraft(event.target.value)}
          />
          {document.readOnlySuffix && (
            <pre className="kx-file-preview__editor-suffix">{document.readOnlySuffix}</pre>
          )}
          {failure && <RetryNotice title={text.editorLoadFailed} failure={failure} onRetry={retry} />}
        </>
      )}
    </div>
  );
}
