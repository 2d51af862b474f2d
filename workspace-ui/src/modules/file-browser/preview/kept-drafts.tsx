import { Button } from '@ui-base/controls/primitives/button';
import { displayHalvetUri, uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { formatDateTime } from '@ui-base/text/format-date-time';
import { DropDraftButton } from '@workspace-ui/components/file-preview/editing/drop-draft-button';
import { type KeptFileDraft, listFileDrafts } from '@workspace-ui/components/file-preview/editing/file-draft';
import { CopyTextButton } from '@workspace-ui/components/path-copy/copy-text-button';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useEffect, useState } from 'react';
import type { BrowserTexts } from '../texts/browser-labels';

interface KeptDraftsProps {
  text: BrowserTexts;
  onOpen(uri: string): void;
}

/** Lists the unsaved texts of all files. Those of a file that is gone can only be copied. */
export function KeptDrafts({ text, onOpen }: KeptDraftsProps) {
  const store = useDraftStore();
  const [drafts, setDrafts] = useState<readonly KeptFileDraft[]>([]);

  useEffect(() => {
    let isCurrent = true;
    void listFileDrafts(store).then((kept) => isCurrent && setDrafts(kept));
    return () => {
      isCurrent = false;
    };
  }, [store]);

  if (drafts.length === 0) return null;
  return (
    <section className="kx-file-browser__file-list" aria-label={text.keptDrafts}>
      <p>{text.keptDrafts}</p>
      <ul>
        {drafts.map((kept) => (
          <li key={kept.address}>
            <Button
              size="small"
              variant="text"
              title={displayHalvetUri(kept.address)}
              onClick={() => onOpen(kept.address)}
            >
              {uriDisplayName(kept.address)}
            </Button>
            <time>{formatDateTime(kept.time)}</time>
            <CopyTextButton
              value={kept.draft}
              labels={{
                idle: text.copyContent,
                copied: text.copyContentCopied,
                failed: text.workflow.copyFailed,
              }}
            />
            <DropDraftButton
              address={kept.address}
              onDrop={() => setDrafts(drafts.filter((draft) => draft !== kept))}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
