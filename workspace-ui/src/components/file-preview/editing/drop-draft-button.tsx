import { Button } from '@ui-base/controls/primitives/button';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useRef, useState } from 'react';
import { usePreviewTexts } from '../model/preview-texts';
import { DiscardDialog } from './discard-dialog';

interface DropDraftButtonProps {
  address: string;
  onDrop(): void;
}

/** Deletes the unsaved text that a file's editor has left, after a question. */
export function DropDraftButton({ address, onDrop }: DropDraftButtonProps) {
  const text = usePreviewTexts();
  const drafts = useDraftStore();
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [isAsking, setAsking] = useState(false);
  const answer = (discard: boolean) => {
    setAsking(false);
    if (!discard) return;
    drafts?.remove(address);
    onDrop();
  };
  return (
    <>
      <Button ref={buttonRef} size="small" variant="text" onClick={() => setAsking(true)}>
        {text.dropDraft}
      </Button>
      {isAsking && <DiscardDialog loss="draft" triggerRef={buttonRef} onAnswer={answer} />}
    </>
  );
}
