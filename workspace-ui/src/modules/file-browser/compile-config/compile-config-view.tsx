/*
 * Finds the configurations whose target is exactly the given directory and shows the active one,
 * with tabs when there are several. The content comes from the host's hook if that returns
 * something, and otherwise from the built-in summary. The choice is kept by name, so it survives a
 * reload of the list and falls back to the first entry when the name is gone.
 */
import './compile-config.css';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { type CompileTargetEntry, listCompileTargets } from '@workspace-ui/compile/compile-targets';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { canonicalUri } from '@workspace-ui/server/files';
import { useCallback, useId, useState } from 'react';
import type { WorkflowBodyProps } from '../model/workflow-body-props';
import { CompileConfigSummary } from './compile-config-summary';
import type { CompileHostHooks } from './compile-host-hooks';

export interface CompileConfigViewProps extends WorkflowBodyProps {
  hooks?: CompileHostHooks;
  /** A host's own view reports these two, which lock the tabs and the dialog. */
  isEditingOrSaving: boolean;
  onEditingChange(editing: boolean): void;
  onBusyChange(busy: boolean): void;
}

/** The compile configurations that write into a directory, one tab each. */
export default function CompileConfigView(props: CompileConfigViewProps) {
  const { hooks, isEditingOrSaving, onEditingChange, onBusyChange, ...body } = props;
  const { uri, canWrite, text, requestOptions } = body;
  const tabsId = useId();
  const load = useCallback(
    (client: KxClient, options: RequestOptions) => listConfigurations(client, uri, options),
    [uri],
  );
  const query = useRequestState(load, { requestOptions });
  const [chosenName, setChosenName] = useState<string>();
  if (!query.data) return <WorkflowQueryState query={query} text={text} />;

  const active = query.data.find((entry) => entry.compile_name === chosenName) ?? query.data[0];
  if (!active) return <p role="status">{text.configurationEmpty}</p>;
  const { compile_name: compileName, skill: skillUri } = active;
  // The hook is asked only about a named configuration. If it returns null or undefined, the
  // summary takes over.
  const hostView = compileName
    ? hooks?.renderCompileConfiguration?.({ compileName, skillUri, canWrite, onEditingChange, onBusyChange })
    : undefined;
  // The key gives each configuration its own state, so an open editor or a success line does not
  // carry over to another tab.
  const view = hostView ?? (
    <CompileConfigSummary key={compileName ?? active.to} {...body} compileName={compileName} hooks={hooks} />
  );
  if (query.data.length === 1) return view;

  // Only the other tabs are locked during an edit, since leaving would unmount the view that holds
  // it.
  const tabs = query.data.map(({ compile_name: name = '' }) => ({
    key: name,
    label: name,
    disabled: isEditingOrSaving && name !== compileName,
  }));
  return (
    <>
      <TabStrip
        id={tabsId}
        label={text.configuration}
        className="kx-compile-config__tabs"
        manual
        items={tabs}
        activeKey={compileName ?? ''}
        onChange={setChosenName}
      />
      <div role="tabpanel" aria-labelledby={`${tabsId}-${compileName}`}>
        {view}
      </div>
    </>
  );
}

/**
 * The URI is made canonical before it is compared with the targets. Without a named registry the
 * directory stands as a single entry with no name, which the summary reads by URI. Otherwise the
 * target `wiki/` matches the directory `wiki`, but `wiki/faq` does not.
 */
async function listConfigurations(
  client: KxClient,
  uri: string,
  options: RequestOptions,
): Promise<CompileTargetEntry[]> {
  const directory = trimResourceUri(await canonicalUri(client, uri, options));
  const { targets, named } = await listCompileTargets(client, directory, options);
  if (!named) return [{ to: directory }];
  return targets.filter(({ to, compile_name }) => compile_name && trimResourceUri(to) === directory);
}
