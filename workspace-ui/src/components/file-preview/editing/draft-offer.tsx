import { formatDateTime } from '@ui-base/text/format-date-time';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { usePreviewTexts } from '../model/preview-texts';
import { DropDraftButton } from './drop-draft-button';
import { readFileDraft } from './file-draft';

interface DraftOfferProps {
  address: string;
  disabled: boolean;
  /** Opens the editor, which continues the draft by itself. */
  onContinue(): void;
}

/** Offers the unsaved text that the last stay in this file's editor has left, if any. */
export function DraftOffer({ address, disabled, onContinue }: DraftOfferProps) {
  const text = usePreviewTexts();
  const drafts = useDraftStore();
  const [time, setTime] = useState<number>();

  useEffect(() => {
    let isCurrent = true;
    void readFileDraft(drafts, address).then((draft) => isCurrent && setTime(draft?.time));
    return () => {
      isCurrent = false;
    };
  }, [drafts, address]);

  if (time === undefined) return null;
  return (
    <div role="status" className="kx-file-preview__notice kx-file-preview__notice--draft">
      <span>{text.draftKept(formatDateTime(time) ?? '')}</span>
      <Button size="small" type="primary" disabled={disabled} onClick={onContinue}>
        {text.keepEditing}
      </Button>
      <DropDraftButton address={address} onDrop={() => setTime(undefined)} />
    </div>
  );
}
