/*
 * Draws one agent's block in the memory list: a row with a three-state checkbox and, when
 * unfolded, a checkbox for each file. Selection and unfolding arrive as values that cover all the
 * groups, so the block works out its own part on each render and reports changes through
 * callbacks.
 */
import { CardRow } from '@renderer/components/cards/card';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { MachinesState } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Checkbox, Tag } from 'antd';
import type { MemoryImportGroup } from './memory-import';
import type { useMemoryImport } from './use-memory-import';

/**
 * Only the view part of the hook's result is taken, and the step's props follow it when it
 * changes.
 */
type MemoryImportView = ReturnType<typeof useMemoryImport>['view'];

export interface ImportMemoriesStepProps extends MemoryImportView {
  language: InterfaceLanguage;
  agents: AgentInfo[];
  machinesState: MachinesState;
  /** Why the machine's memories can't be read now. */
  failure: string | undefined;
  isLoading: boolean;
}

/** Lists one agent's files, selectable together or individually. */
export function MemoryGroup({
  group: { agentId, agentName, files },
  language,
  agents,
  selectedMemoryIds,
  expandedMemoryGroups,
  onToggleMemoryGroup,
  onToggleMemoryFile,
  onToggleExpandMemoryGroup,
}: ImportMemoriesStepProps & { group: MemoryImportGroup }) {
  const text = textIn(language);
  // The selected ids span the groups, so they are counted against this group's files only. 2 of 5
  // gives the half-ticked state and 5 of 5 a full tick. A group needs at least one file, or 0 of 0
  // would show as ticked.
  const selected = files.filter(({ id }) => selectedMemoryIds.includes(id)).length;
  // A group without an entry counts as folded.
  const isExpanded = expandedMemoryGroups[agentId] === true;
  // Falls back to the name when the agent isn't in the list: 'sample' gives 'SA'.
  const initials = agents.find(({ id }) => id === agentId)?.initials ?? agentName.slice(0, 2).toUpperCase();
  return (
    <>
      <CardRow
        lead={
          <>
            <Checkbox
              aria-label={agentName}
              checked={selected === files.length}
              indeterminate={selected > 0 && selected < files.length}
              onChange={(event) => onToggleMemoryGroup(files, event.target.checked)}
            />
            <AgentAvatar agentId={agentId} name={agentName} fallback={initials} size={32} />
          </>
        }
        title={agentName}
        tags={<Tag color="blue">{text(`${files.length} 份待导入`, `${files.length} to import`)}</Tag>}
        note={text(`已选 ${selected} 份`, `${selected} selected`)}
        actions={
          <Button type="text" size="small" onClick={() => onToggleExpandMemoryGroup(agentId)}>
            {isExpanded ? text('收起 ▴', 'Hide ▴') : text('查看文件 ▾', 'View files ▾')}
          </Button>
        }
      />
      {isExpanded && (
        <ul className="kx-memory-files">
          {files.map(({ id, label, project }) => (
            <li key={id}>
              <Checkbox
                checked={selectedMemoryIds.includes(id)}
                onChange={(event) => onToggleMemoryFile(id, event.target.checked)}
              >
                {label}
              </Checkbox>
              <small title={project}>{project}</small>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
