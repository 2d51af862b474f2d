/*
 * Routes text from two directions into one draft: a picked quick input goes to the composer or the
 * host, and typed text goes to the tracker and then the host. Both paths share one tracker and one
 * composer ref, which is the host's own if it passes one.
 */
import { useRef } from 'react';
import type { HalvetBotComposerHandle } from './composer/composer-props';
import type { HalvetBotProps } from './halvet-bot-props';
import type { QuickInputItem } from './home/quick-input-item';
import { useQuickInputSelection } from './home/use-quick-input-selection';

/** Joins the quick inputs of the home screen and of the composer to the host's draft. */
export function usePanelDraft(props: HalvetBotProps) {
  const { draft = '', isAvailable = true, onDraftChange } = props;
  const ownRef = useRef<HalvetBotComposerHandle>(null);
  const composerRef = props.composerRef ?? ownRef;
  const { tracker, select } = useQuickInputSelection({
    value: draft,
    ownTracker: true,
    // The handle is read at call time, because the composer may mount later. `setText` is called
    // detached from its handle, so it must not depend on `this`. With neither a handle nor
    // `onDraftChange`, the text is dropped.
    setValue: (text) => (composerRef.current?.setText ?? onDraftChange)?.(text),
    onSelect: props.onQuickInputSelect,
  });

  const selectQuickInput = (item: QuickInputItem) => {
    if (!isAvailable) return;
    select(item);
    composerRef.current?.focus();
  };
  const updateDraft = (text: string) => {
    tracker.edit(text);
    onDraftChange?.(text);
  };
  // `updateDraft` is undefined when the host doesn't listen for draft changes.
  return { tracker, composerRef, selectQuickInput, updateDraft: onDraftChange && updateDraft };
}

export type PanelDraft = ReturnType<typeof usePanelDraft>;
