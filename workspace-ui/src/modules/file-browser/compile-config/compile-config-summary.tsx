/*
 * Loads one compile configuration, shows it as rows and opens an editor for a single field at a
 * time. The query supplies the first record; whatever the editor reports through `onStored` goes
 * into `latest` and from then on takes precedence. `onSaved` only marks the record that is already
 * there, so the editor has to call `onStored` first for the success line to appear.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { CheckIcon, ChevronRightIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { readCompileConfig, readUnnamedConfig } from '@workspace-ui/server/compile-configurations';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { useCallback, useId, useState } from 'react';
import type { WorkflowBodyProps } from '../model/workflow-body-props';
import { type CompileField, CompileFieldEditor } from './compile-field-editor';
import type { CompileHostHooks } from './compile-host-hooks';
import { scheduleText } from './schedule-text';

interface CompileConfigSummaryProps extends WorkflowBodyProps {
  compileName?: string;
  hooks?: CompileHostHooks;
}

/** One configuration as five rows, four of which open an editor. */
export function CompileConfigSummary(props: CompileConfigSummaryProps) {
  const { uri, compileName, canWrite, text, requestOptions, hooks, onUpdated } = props;
  const locale = useUiLocale();
  // Changes only with the directory or the name. The editor gets the same loader, so it reads the
  // same configuration as the rows.
  const load = useCallback(
    (client: KxClient, options: RequestOptions) =>
      compileName ? readCompileConfig(client, compileName, options) : readUnnamedConfig(client, uri, options),
    [uri, compileName],
  );
  const query = useRequestState(load, { requestOptions });
  // `isSaved` separates a record that the user has just saved from one that was merely reported,
  // as only the first may show the success line.
  const [latest, setLatest] = useState<{ config: CompileConfigRecord; isSaved: boolean }>();
  // `initial` is the record as it was when the editor opened, and later changes to `latest` do not
  // touch it.
  const [editor, setEditor] = useState<{ field: CompileField; initial: CompileConfigRecord }>();
  const config = latest?.config ?? query.data;
  // This return must stay below the hooks above, which have to run in the same order on each
  // render.
  if (!config) return <WorkflowQueryState query={query} text={text} />;

  // Only an explicit false locks the skill. Without the hook, or when it returns undefined, the
  // row can be edited.
  const isSkillLocked = hooks?.canEditCompileSkill?.(config.skillUri, compileName) === false;
  const editing = (name: CompileField) => ({
    disabled: !canWrite,
    onEdit: () => setEditor({ field: name, initial: config }),
  });
  // The editor's condition repeats the right and the lock, so an open editor disappears when
  // either changes. The target row gets no `onEdit` and thus stays plain text.
  return (
    <>
      {latest?.isSaved && (
        <p className="kx-file-browser-workflow__success kx-compile-config__saved" role="status">
          <CheckIcon width={14} height={14} />
          {text.saved}
        </p>
      )}
      <dl className="kx-compile-config__rows">
        <Row
          label={text.sources}
          value={config.sources.join('、')}
          tooltip={config.sources.join('\n')}
          isPath
          {...editing('sources')}
        />
        <Row label={text.target} value={config.toUri} isPath />
        <Row
          label={text.skill}
          value={config.skillUri}
          isPath
          {...(isSkillLocked ? {} : editing('skillUri'))}
        />
        <Row label={text.instruction} value={config.instruction ?? ''} {...editing('instruction')} />
        <Row
          label={text.schedule}
          value={scheduleText(config, locale, text)}
          tooltip=""
          {...editing('schedule')}
        />
      </dl>
      <p className="kx-compile-config__hint">{text.configurationHint}</p>
      {editor && canWrite && !(editor.field === 'skillUri' && isSkillLocked) && (
        <CompileFieldEditor
          uri={uri}
          text={text}
          requestOptions={requestOptions}
          hooks={hooks}
          load={load}
          field={editor.field}
          initial={editor.initial}
          onCancel={() => setEditor(undefined)}
          onSaved={() => {
            // The updater form sees a record that `onStored` has set just before, even if no
            // render came between. With no record it leaves the state undefined.
            setLatest((stored) => stored && { ...stored, isSaved: true });
            setEditor(undefined);
            onUpdated?.();
          }}
          onStored={(stored) => setLatest({ config: stored, isSaved: false })}
        />
      )}
    </>
  );
}

interface RowProps {
  label: string;
  value: string;
  /**
   * Left out, it falls back to the value. An empty string is kept, which the schedule row uses to
   * go without a tooltip.
   */
  tooltip?: string;
  isPath?: boolean;
  disabled?: boolean;
  /**
   * Its presence makes the value a button; `disabled` only switches that button off.
   */
  onEdit?(): void;
}

function Row({ label, value, tooltip = value, isPath, disabled, onEdit }: RowProps) {
  const id = useId();
  const content = (
    <>
      {isPath && <FolderIcon width={14} height={14} />}
      <span id={`${id}-value`} className="kx-compile-config__value" data-path={isPath}>
        {value || '—'}
      </span>
    </>
  );
  // The button is named by the label followed by the value, such as `指令 second`, so the name tells
  // both what is edited and what it holds now.
  return (
    <div className="kx-compile-config__row">
      <dt id={id}>{label}</dt>
      <Tooltip content={tooltip} className="kx-compile-config__tooltip" focusVisibleOnly>
        {/* Without an enabled button the value itself takes the focus, so that the keyboard reaches its tooltip. */}
        <dd tabIndex={tooltip && (!onEdit || disabled) ? 0 : undefined}>
          {onEdit ? (
            <Button
              className="kx-inline-button"
              aria-labelledby={`${id} ${id}-value`}
              disabled={disabled}
              onClick={onEdit}
            >
              {content}
              <ChevronRightIcon width={12} height={12} />
            </Button>
          ) : (
            content
          )}
        </dd>
      </Tooltip>
    </div>
  );
}
