import { useState } from 'react';
import type { TaskConfirmation } from '../widgets/task-confirmation';

/** Tracks what the user is doing in the drawer. A new `revision` closes its confirmation and menu. */
export function useDrawerFlags(revision: string) {
  const [confirmation, setConfirmation] = useState<TaskConfirmation>();
  const [isConfirmBusy, setConfirmBusy] = useState(false);
  const [isEditing, setEditing] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [isMenuOpen, setMenuOpen] = useState(false);

  const [lastRevision, setLastRevision] = useState(revision);
  if (revision !== lastRevision) {
    setLastRevision(revision);
    setConfirmation(undefined);
    setMenuOpen(false);
  }

  const isConfirming = Boolean(confirmation?.visible) || isConfirmBusy;
  const isConfiguring = isEditing || isSaving;
  const isBlocked = isConfirming || isConfiguring;
  return {
    confirmation,
    isMenuOpen,
    isConfirming,
    isConfiguring,
    isBlocked,
    isBusy: isConfirmBusy || isSaving,
    setConfirmBusy,
    setEditing,
    setSaving,
    setMenuOpen,
    requestConfirmation(request: TaskConfirmation) {
      if (isBlocked) return;
      setMenuOpen(false);
      setConfirmation(request);
    },
    hideConfirmation: () => setConfirmation((last) => last && { ...last, visible: false }),
    /** Spares a confirmation that was requested while the previous one was closing. */
    dropHiddenConfirmation: () => setConfirmation((last) => (last?.visible ? last : undefined)),
  };
}
