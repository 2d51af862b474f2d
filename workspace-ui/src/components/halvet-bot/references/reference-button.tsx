/*
 * Offers references through a button that opens a popover with a search field and a result tree.
 * The button owns the open state, and the picker inside owns the query. Typing changes the query
 * that the results receive, while their keyboard handling listens on the same input, so the focus
 * can stay there. A picked row closes the popover and then goes to the caller.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { SearchIcon } from '@workspace-ui/icons/interface-icons';
import { useEffect, useId, useState } from 'react';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { ReferenceResults } from './reference-results';
import type { ReferenceSource } from './reference-source';

/**
 * Shared by the button and the picker in its popover. The button passes its own onPick wrapper
 * down, not the caller's.
 */
interface SearchPickerProps {
  source: ReferenceSource;
  texts: BotTexts;
  onPick(row: EntryRow): void;
}

/** The "@" button of the composer, which opens the picker with a search field. */
export function ReferenceButton({
  source,
  texts,
  disabled,
  onPick,
}: SearchPickerProps & { disabled: boolean }) {
  const [open, setOpen] = useState(false);
  // Each pick closes the popover, so choosing a second reference means opening it again.
  const pick = (row: EntryRow) => {
    setOpen(false);
    onPick(row);
  };
  // The tooltip is off while the popover is open, as both belong to the same button and would
  // compete for the space around it.
  return (
    <Tooltip content={texts.reference} disabled={open}>
      <span className="kx-halvet-bot__attach-trigger">
        <Popover
          trigger="click"
          placement="top"
          alignment="start"
          className="kx-halvet-bot__reference-popover"
          ariaLabel={texts.reference}
          disabled={disabled}
          open={open}
          onOpenChange={setOpen}
          content={<SearchPicker source={source} texts={texts} onPick={pick} />}
        >
          <Button
            variant="text"
            className="kx-halvet-bot__attach kx-halvet-bot__attach--reference"
            aria-label={texts.reference}
            disabled={disabled}
          >
            <span className="kx-halvet-bot__attach-glyph" aria-hidden="true">
              @
            </span>
          </Button>
        </Popover>
      </span>
    </Tooltip>
  );
}

function SearchPicker({ source, texts, onPick }: SearchPickerProps) {
  // Ties the field to the tree it controls, through aria-controls and the id of the results.
  const resultsId = useId();
  const [query, setQuery] = useState('');
  // The element is held in state and not in a ref, because its arrival must cause a render. Only
  // then do the results get it as their key target and does the focus effect run with it.
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  useEffect(() => {
    // The popover is hidden, and can't take the focus, until it has been placed.
    const frame = requestAnimationFrame(() => input?.focus({ preventScroll: true }));
    // Without this, a picker closed before the next frame would still try to take the focus.
    return () => cancelAnimationFrame(frame);
  }, [input]);
  return (
    <div className="kx-halvet-bot__reference-picker">
      <TextInput
        ref={setInput}
        className="kx-halvet-bot__reference-search"
        value={query}
        placeholder={texts.searchReferences}
        aria-label={texts.searchReferences}
        aria-controls={resultsId}
        prefix={<SearchIcon width={14} height={14} />}
        onChange={(event) => setQuery(event.target.value)}
      />
      <ReferenceResults
        id={resultsId}
        source={source}
        texts={texts}
        query={query}
        keyTarget={input}
        onPick={onPick}
      />
    </div>
  );
}
