import { useLayoutEffect, useMemo, useRef } from 'react';
import type { WizardOwner } from './use-wizard-state';

/**
 * Guards the wizard's actions. An action that was started on a card that has since been replaced, or that
 * overlaps a verification or a send, is dropped.
 */
export function useConfirmationGate(
  owner: WizardOwner,
  key: string,
  client: unknown,
  confirmationKey: string,
) {
  const record = useMemo(
    () => ({ owner, key, client, confirmationKey, verifying: false }),
    [owner, key, client, confirmationKey],
  );
  const current = useRef(record);
  useLayoutEffect(() => {
    current.current = record;
  }, [record]);

  const canAct = () =>
    owner.active && !owner.locked && current.current.owner === owner && current.current.key === key;
  const canConfirm = () => canAct() && current.current === record && !record.verifying;

  async function confirm(verify: () => Promise<void>, submit: () => Promise<void>): Promise<void> {
    if (!canConfirm()) return;
    record.verifying = true;
    try {
      await verify();
    } finally {
      record.verifying = false;
    }
    if (canConfirm()) await submit();
  }

  return { canAct, canConfirm, confirm };
}
