/*
 * Holds the running state and the last failure of preview actions, per file, and offers `execute`
 * to the controls below through a context. A control calls `execute`, which locks the file, awaits
 * the action, stores the outcome and unlocks it. Entries are kept by scope key, so switching to
 * another file hides a failure or a pending state without losing it.
 */
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import { createContext, type ReactNode, useContext, useRef, useState } from 'react';
import type { PreviewActionItem } from '../model/preview-action';
import type { PreviewTab } from '../model/preview-tab';
import { usePreviewTexts } from '../model/preview-texts';

export interface ActionScope {
  /** Identifies the file whose actions these are. */
  scope: string;
  pending: boolean;
  /** Resolves to false when the action failed, or didn't run because another one is running. */
  execute(item: PreviewActionItem): Promise<boolean>;
}

/**
 * An empty entry means idle with nothing to report.
 */
type ScopeEntry = { pending?: boolean; failure?: { reason: unknown; label: string } };

const ActionScopeContext = createContext<ActionScope | undefined>(undefined);

export function useActionScope(): ActionScope {
  const scope = useContext(ActionScopeContext);
  // Throws early, because a control outside the provider would have nothing to run its action
  // with.
  if (!scope) throw new Error('Preview actions need a PreviewActionScope');
  return scope;
}

/** Runs one action at a time for each file, and reports the last failure of the file that is shown. */
export function PreviewActionScope({ tab, children }: { tab: PreviewTab; children: ReactNode }) {
  const text = usePreviewTexts();
  const emit = useEmitEvent();
  const [entries, setEntries] = useState<Readonly<Record<string, ScopeEntry>>>({});
  // State alone would let a second click in before the next render.
  const running = useRef(new Set<string>());
  const scope = scopeKey(tab);
  const { pending = false, failure } = entries[scope] ?? {};

  const execute = async (item: PreviewActionItem) => {
    if (item.disabled || running.current.has(scope)) return false;
    // `scope` is the one captured at the click, so a result that arrives after a switch of tabs is
    // stored for the file that started it. Each entry replaces the former one whole, which clears
    // an old failure when a new action starts.
    const setEntry = (entry: ScopeEntry) => setEntries((last) => ({ ...last, [scope]: entry }));
    const reportCopy = (step: string) =>
      item.kind === 'copyContent' && emit(`file_preview_copy_content_${step}`);
    running.current.add(scope);
    setEntry({ pending: true });
    reportCopy('click');
    try {
      // A synchronous throw from `onClick` lands in the same catch as a rejected promise.
      await item.onClick();
      reportCopy('success');
      setEntry({});
      return true;
    } catch (reason) {
      reportCopy('fail');
      // An action that copies shows its failure at its own control, and an aborted one isn't
      // treated as a failure, so neither raises a notification.
      setEntry(
        item.copyFeedback || isAbortLikeError(reason) ? {} : { failure: { reason, label: item.label } },
      );
      return false;
    } finally {
      // Released on success and on failure alike; otherwise the file would accept no further
      // action.
      running.current.delete(scope);
    }
  };

  return (
    <ActionScopeContext value={{ scope, pending, execute }}>
      {failure && (
        <ErrorNotification
          key={scope}
          title={`${failure.label} · ${text.actionFailed}`}
          identity={failure}
          error={failure.reason}
        >
          {errorMessageText(failure.reason)}
        </ErrorNotification>
      )}
      {children}
    </ActionScopeContext>
  );
}

/**
 * Tabs that show the same path share one key: `a/b.md` gives `["path","a/b.md"]` whatever the tab.
 * The leading word keeps a path from clashing with a tab key of the same text.
 */
function scopeKey(tab: PreviewTab): string {
  if (tab.kind === 'content') return JSON.stringify(['tab', tab.key]);
  // A tab with levels is identified by its first level, so its scope doesn't follow the level
  // being shown.
  const source = tab.kind === 'file' ? tab.source : tab.levels[0]?.source;
  return JSON.stringify(source?.path ? ['path', source.path] : ['tab', tab.key, source?.fileName]);
}
