/*
 * Renders the toolbar shown for a text selection and the boxes in which a comment is created or
 * edited. State stays outside: the selection, the draft and the actions arrive as props, and each
 * keystroke goes back through `draft.setComment`. Each component builds its default content first,
 * then either returns it or hands it to an optional `render` function, whose result takes its
 * place. Class names share one block prefix, so custom and default content can use the same
 * styles.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { isComposing } from '@ui-base/controls/is-composing';
import { Button } from '@ui-base/controls/primitives/button';
import { Input } from 'antd';
import type { KeyboardEvent, ReactNode } from 'react';
import { ArrowUpIcon, TrashIcon } from '../sender/sender-icons';
import type { QuoteItem, QuoteSelection } from './quote-item';

/**
 * The text being typed, with the actions on it. `submit` and `cancel` are passed on as bare click
 * handlers and the whole draft is spread into renderer props, so an implementation must not rely
 * on `this` or on the arguments it receives.
 */
export interface CommentDraft {
  comment: string;
  setComment(comment: string): void;
  submit(): void;
  cancel(): void;
}

interface BoxRenderProps extends CommentDraft {
  defaultContent: ReactNode;
  boxClassName: string;
}

/**
 * What a renderer returns replaces the default output completely. To extend the default instead,
 * place the given `defaultActions` or `defaultContent` somewhere in the result.
 */
export interface AnnotationRenderers {
  renderToolbar?(props: {
    selection: QuoteSelection;
    addToConversation(): void;
    close(): void;
    defaultActions: ReactNode;
    toolbarClassName: string;
    toolbarButtonClassName: string;
    toolbarDividerClassName: string;
  }): ReactNode;
  renderCreate?(props: BoxRenderProps & { selection: QuoteSelection }): ReactNode;
  renderEdit?(props: BoxRenderProps & { index: number; item: QuoteItem; remove(): void }): ReactNode;
}

const useBlock = () => useBlockClass('sender-quote-reference-annotatable-text');
/**
 * Defined once at module level, so the ref callback keeps its identity and React runs it on mount
 * and unmount, not on each render. An inline callback would take the focus back at every
 * keystroke. The field is null on unmount, and `preventScroll` keeps the page where it is.
 */
const focusInPlace = (field: { focus(options: FocusOptions): void } | null) =>
  field?.focus({ preventScroll: true });

export function SelectionToolbar({
  selection,
  addToConversation,
  close,
  render,
}: {
  selection: QuoteSelection;
  addToConversation(): void;
  close(): void;
  render: AnnotationRenderers['renderToolbar'];
}) {
  const t = useAgenticTranslation('quoteReference');
  const toolbarClassName = `${useBlock()}--toolbar`;
  const toolbarButtonClassName = `${toolbarClassName}-btn`;
  const defaultActions = (
    <Button variant="text" className={toolbarButtonClassName} onClick={addToConversation}>
      {t('addToConversation')}
    </Button>
  );
  if (!render) return <div className={toolbarClassName}>{defaultActions}</div>;
  // Unlike `defaultContent` of the boxes, `defaultActions` comes without its container, so a
  // renderer has to apply `toolbarClassName` itself. The default toolbar has no use for `close`.
  return render({
    selection,
    addToConversation,
    close,
    defaultActions,
    toolbarClassName,
    toolbarButtonClassName,
    toolbarDividerClassName: `${toolbarClassName}-divider`,
  });
}

export function CreateBox({
  selection,
  draft,
  render,
}: {
  selection: QuoteSelection;
  draft: CommentDraft;
  render: AnnotationRenderers['renderCreate'];
}) {
  const t = useAgenticTranslation('quoteReference');
  const block = useBlock();
  const boxClassName = `${block}--create-box`;
  const submitOnEnter = ({ key, nativeEvent }: KeyboardEvent) => {
    // An Enter that confirms a candidate in an input method belongs to the composition and must
    // not send a half-written comment.
    if (key === 'Enter' && !isComposing(nativeEvent)) draft.submit();
  };
  const defaultContent = (
    <div className={boxClassName}>
      <Input
        ref={focusInPlace}
        variant="borderless"
        className={`${block}--create-input`}
        placeholder={t('commentPlaceholder')}
        value={draft.comment}
        onChange={({ target }) => draft.setComment(target.value)}
        onKeyDown={submitOnEnter}
      />
      <Button
        variant="primary"
        aria-label={t('addToConversation')}
        className={`${block}--send-btn`}
        onClick={draft.submit}
      >
        <ArrowUpIcon />
      </Button>
    </div>
  );
  // `defaultContent` already carries `boxClassName`, which is passed separately for renderers that
  // build a box of their own.
  return render ? render({ ...draft, selection, defaultContent, boxClassName }) : defaultContent;
}

export function EditBox({
  index,
  item,
  draft,
  remove,
  render,
}: {
  index: number;
  item: QuoteItem;
  draft: CommentDraft;
  remove(): void;
  render: AnnotationRenderers['renderEdit'];
}) {
  const t = useAgenticTranslation('quoteReference');
  const block = useBlock();
  const boxClassName = `${block}--edit-box`;
  // There is no key handler here: Enter starts a new line in the text area, and saving takes a
  // click.
  const defaultContent = (
    <div className={boxClassName}>
      <Input.TextArea
        ref={focusInPlace}
        autoSize={{ minRows: 2, maxRows: 6 }}
        className={`${block}--edit-area`}
        placeholder={t('commentPlaceholder')}
        value={draft.comment}
        onChange={({ target }) => draft.setComment(target.value)}
      />
      <div className={`${block}--edit-footer`}>
        <Button
          variant="text"
          size="small"
          aria-label={t('deleteAriaLabel')}
          className={`${block}--icon-btn`}
          onClick={remove}
        >
          <TrashIcon />
        </Button>
        <Button variant="text" size="small" onClick={draft.cancel}>
          {t('cancel')}
        </Button>
        <Button variant="primary" size="small" className={`${block}--save-btn`} onClick={draft.submit}>
          {t('save')}
        </Button>
      </div>
    </div>
  );
  return render ? render({ ...draft, index, item, remove, defaultContent, boxClassName }) : defaultContent;
}
