import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import type { FileVersion } from '@workspace-ui/server/file-version';
import { Switch } from 'antd';
import { useId } from 'react';
import type { WorkflowBodyTexts } from '../model/workflow-body-props';
import type { FileHistory } from './use-file-history';
import { VersionLabel, versionBadge } from './version-label';

export interface HistoryViewProps {
  history: FileHistory;
  text: WorkflowBodyTexts;
}

export function CompareSwitch({ history, text }: HistoryViewProps) {
  const id = useId();
  return (
    <div className="kx-file-history__compare">
      <label htmlFor={id}>{text.compareChanges}</label>
      <Switch
        id={id}
        size="small"
        checked={history.compare}
        disabled={!history.selected}
        onChange={history.setCompare}
      />
    </div>
  );
}

export function ComparisonSelect({ history, text }: HistoryViewProps) {
  const { compare, versions, selected, base, selectBase } = history;
  if (!compare || versions.length < 2) return null;
  const others = versions.filter((version) => version !== selected);
  return (
    <div className="kx-file-history__comparison-control">
      <VersionSelect
        history={history}
        text={text}
        label={text.comparisonVersion}
        options={others}
        value={base}
        onChange={selectBase}
      />
    </div>
  );
}

interface VersionSelectProps extends HistoryViewProps {
  label: string;
  options: readonly FileVersion[];
  value?: FileVersion;
  onChange(id?: string): void;
}

export function VersionSelect({ history, text, label, options, value, onChange }: VersionSelectProps) {
  const id = useId();
  return (
    <div className="kx-file-history__field">
      <label htmlFor={id}>{label}</label>
      <Select
        id={id}
        placeholder="—"
        disabled={!options.length}
        value={value ? [value.id] : []}
        onChange={([chosen]) => onChange(chosen)}
      >
        {options.map((version) => (
          <SelectOption key={version.id} value={version.id}>
            <VersionLabel
              version={version}
              versions={history.versions}
              badge={versionBadge(version, history.deletedIds, text)}
            />
          </SelectOption>
        ))}
      </Select>
    </div>
  );
}
