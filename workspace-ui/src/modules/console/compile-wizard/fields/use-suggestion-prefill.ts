/*
 * Checks all suggestions at the server in parallel and writes the confirmed ones into the field,
 * one per line. The checks run only while the field is empty and unedited, and are aborted as soon
 * as that changes.
 */
import { withSignal } from '@workspace-ui/client/request-options';
import type { CheckServer } from '@workspace-ui/compile/directory-checks';
import { distinct } from '@workspace-ui/compile/source-uris';
import type { FieldState } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { useEffect, useEffectEvent, useState } from 'react';
import type { FieldScope } from './field-scope';

type Resolve = (server: CheckServer, uri: string) => Promise<string | undefined>;

/** Fills an empty field with those suggestions that the server confirms, unless the user gets there first. */
export function useSuggestionPrefill(
  field: FieldState,
  suggestions: readonly string[],
  scope: FieldScope,
  resolve: Resolve,
) {
  const { client } = scope;
  const options = useRequestOptions(scope.requestOptions);
  const [isEdited, setEdited] = useState(false);
  const [checked, setChecked] = useState<string>();
  // The effect depends on this string, not on the array, so a new array with the same URIs doesn't
  // restart the checks.
  const lines = suggestions.join('\n');
  const isWanted = lines !== '' && !isEdited && field.value === '';

  // Reads the state of the latest render, so that text entered while the checks ran isn't
  // overwritten.
  const fill = useEffectEvent((uris: string[]) => {
    if (isWanted && !field.disabled && uris.length > 0) field.onChange(distinct(uris).join('\n'));
  });
  useEffect(() => {
    if (!client || !isWanted) return;
    const controller = new AbortController();
    const server = { client, options: withSignal(options, controller.signal) };
    Promise.all(lines.split('\n').map((uri) => resolve(server, uri))).then(
      (uris) => {
        // Also recorded when no URI was confirmed, as `checking` would otherwise stay true.
        setChecked(lines);
        fill(uris.filter((uri) => uri !== undefined));
      },
      // A check rejects only when it was aborted.
      () => {},
    );
    return () => controller.abort();
  }, [client, options, lines, isWanted, resolve]);

  // The caller has to report edits with `markEdited`: a field that the user empties would
  // otherwise be filled again.
  return { checking: isWanted && checked !== lines, markEdited: () => setEdited(true) };
}
