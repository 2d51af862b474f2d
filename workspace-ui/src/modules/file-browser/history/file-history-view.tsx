import './file-history.css';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { listVersionableFiles } from '@workspace-ui/server/files';
import { useCallback, useEffect, useId, useState } from 'react';
import type { WorkflowBodyProps } from '../model/workflow-body-props';
import { FileHistoryPanel } from './file-history-panel';

export interface FileHistoryViewProps extends WorkflowBodyProps {
  versioned: boolean;
  showContent: boolean;
  directory: boolean;
}

/** The body of the history dialog, for a file or for the text files of a wiki directory. */
export default function FileHistoryView({
  directory,
  versioned,
  showContent,
  ...body
}: FileHistoryViewProps) {
  if (directory) return <DirectoryHistory {...body} />;
  return <FileHistoryPanel key={body.uri} {...body} versioned={versioned} showContent={showContent} />;
}

function DirectoryHistory(body: WorkflowBodyProps) {
  const { uri, text, requestOptions } = body;
  const load = useCallback(
    (client: KxClient, options: RequestOptions) => listVersionableFiles(client, uri, options),
    [uri],
  );
  const files = useRequestState(load, { requestOptions });
  const [chosen, setChosen] = useState<string>();
  const file = chosen ?? files.data?.[0];
  const selectId = useId();

  // Another file starts a fresh panel, which replaces the select that had the focus.
  useEffect(() => {
    if (chosen) document.getElementById(selectId)?.focus();
  }, [chosen, selectId]);

  const fileSelector = (
    <div className="kx-file-history__field kx-file-history__file-navigation">
      <label htmlFor={selectId}>{text.selectFile}</label>
      <Select id={selectId} value={file ? [file] : []} onChange={([next]) => setChosen(next)}>
        {files.data?.map((option) => (
          <SelectOption key={option} value={option}>
            <MiddleEllipsisPath value={option} />
          </SelectOption>
        ))}
      </Select>
    </div>
  );

  return (
    <>
      <p className="kx-file-browser-workflow__uri kx-file-history__directory" title={uri}>
        {displayHalvetUri(uri)}
      </p>
      <WorkflowQueryState query={files} text={text} />
      {files.data?.length === 0 && <EmptyState illustration="documents" title={text.historyEmpty} />}
      {file && (
        <FileHistoryPanel key={file} {...body} uri={file} versioned showContent fileSelector={fileSelector} />
      )}
    </>
  );
}
