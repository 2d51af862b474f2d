import { Button } from '@ui-base/controls/primitives/button';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import type { AclReport } from '@workspace-ui/server/acl-report';
import { useId } from 'react';
import type { AclTexts } from '../acl-texts';
import { levelLabel } from '../level-texts';
import { nonRedundantDirectEntries } from '../plan-acl-change';
import { AclEntryRow } from './acl-entry-row';
import { principalName } from './principals';

interface AclConfirmationProps {
  title: string;
  /** Restoring the inheritance, as opposed to stopping it. */
  isRestore: boolean;
  report: AclReport;
  text: AclTexts;
  saving: boolean;
  onCancel(): void;
  onConfirm(): void;
}

export function AclConfirmation({
  title,
  isRestore,
  report,
  text,
  saving,
  onCancel,
  onConfirm,
}: AclConfirmationProps) {
  const id = useId();
  const confirmLabel = isRestore ? text.restore : text.confirm;
  return (
    <section aria-labelledby={`${id}-title`} aria-describedby={`${id}-text`}>
      <h2 id={`${id}-title`} className="kx-file-browser-acl__heading">
        {title}
      </h2>
      <p id={`${id}-text`}>{isRestore ? text.restoreDescription : text.stopDescription}</p>
      {isRestore && (
        <ul className="kx-file-browser-acl__entries">
          {nonRedundantDirectEntries(report).map(({ principal, level }) => (
            <AclEntryRow
              key={principal}
              principal={principal}
              name={principalName(principal, text)}
              source={text.direct}
            >
              <span className="kx-file-browser-acl__fixed-level">{`${levelLabel(level, text)} → ${text.remove}`}</span>
            </AclEntryRow>
          ))}
        </ul>
      )}
      <footer className="kx-file-browser-acl__actions">
        <Button variant="text" autoFocus onClick={onCancel}>
          {saving ? feedbackLabels().close : text.cancel}
        </Button>
        <Button variant="primary" aria-disabled={saving || undefined} onClick={onConfirm}>
          {saving ? text.saving : confirmLabel}
        </Button>
      </footer>
    </section>
  );
}
