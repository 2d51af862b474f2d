/*
 * Turns a level's failure into a message with an optional retry button, sized by whether there are
 * options above it.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import type { ScopeLevelConfig } from './scope-level';

/** Shows a level's error, alone or below the options that were already loaded. */
export function ScopeLevelError(level: ScopeLevelConfig) {
  const { options, errorLabel, emptyLabel, retryLabel, onRetry, isRetrying = false } = level;
  const isAlone = options.length === 0;
  // Needs both a handler and a label. It is disabled during a load or a retry, so that a click
  // can't start another request.
  const retry = onRetry && retryLabel && (
    <Button
      size="small"
      variant={isAlone ? 'secondary' : 'text'}
      loading={isRetrying}
      disabled={level.isLoading || isRetrying}
      onClick={onRetry}
    >
      {retryLabel}
    </Button>
  );
  // Only an empty string means no words. An undefined label falls back to the empty label below.
  if (errorLabel === '') return retry;
  return (
    <ErrorContent size={isAlone ? 'compact' : 'inline'} title={errorLabel ?? emptyLabel} actions={retry} />
  );
}
