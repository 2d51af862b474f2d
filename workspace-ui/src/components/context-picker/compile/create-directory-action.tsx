import { Button } from '@ui-base/controls/primitives/button';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { resolveWritableDirectory } from '@workspace-ui/compile/directory-checks';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { PlusIcon } from '@workspace-ui/icons/interface-icons';
import { useEffect, useMemo, useState } from 'react';
import { interactionTexts } from './interaction-texts';

interface CreateDirectoryActionProps {
  client: KxClient;
  parentUri: string;
  requestOptions?: RequestOptions;
  onClick(): void;
}

export function CreateDirectoryAction({
  client,
  parentUri,
  requestOptions,
  onClick,
}: CreateDirectoryActionProps) {
  const isWritable = useDirectoryWritable(client, parentUri, requestOptions);
  return (
    <div className="kx-halvet-bot__target-picker-actions">
      <Button disabled={!isWritable} onClick={onClick}>
        <PlusIcon />
        {interactionTexts().directoryCreate}
      </Button>
    </div>
  );
}

/** True only once the server has confirmed exactly this directory. */
function useDirectoryWritable(client: KxClient, uri: string, requestOptions?: RequestOptions): boolean {
  const options = useRequestOptions(requestOptions);
  const check = useMemo(() => ({ client, uri, options }), [client, uri, options]);
  const [confirmed, setConfirmed] = useState<object>();
  useEffect(() => {
    const controller = new AbortController();
    const request = withSignal(check.options, controller.signal);
    resolveWritableDirectory(check.client, check.uri, request).then(
      (resolved) => resolved && !request.signal.aborted && setConfirmed(check),
      // A failed check leaves the action disabled.
      () => {},
    );
    return () => controller.abort();
  }, [check]);
  return confirmed === check && !options.signal?.aborted;
}
