/*
 * Lets the user tick the memories to import, grouped by agent, and decide whether the unsynced
 * skills go along as a whole. It only reports these choices through callbacks and starts no import
 * itself. Existing groups win over the other states: the failure, the scan and the empty notice
 * are shown only when there are no groups, so a rescan doesn't hide a list already on screen.
 */
import { Card } from '@renderer/components/cards/card';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { useWorkspaceLabel } from '@renderer/connections/workspace-label-context';
import { textIn } from '@renderer/language/pick-text';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { Button, Checkbox } from 'antd';
import { type ImportMemoriesStepProps, MemoryGroup } from './memory-group';
import { skillsPreview } from './memory-import';
import { Notice } from './notice';
import { StepHeader } from './step-header';

/** The onboarding step that selects the agents' existing memories to import. */
export function ImportMemoriesStep(props: ImportMemoriesStepProps) {
  const { language, memoryGroups, unsyncedMemories, syncedMemoryCount, selectedMemoryIds } = props;
  const text = textIn(language);
  // Shared by the two English sentences that count synced memories: 1 gives 'memory is already
  // synced', 0 or 3 gives 'memories are already synced'.
  const verb = syncedMemoryCount === 1 ? 'memory is' : 'memories are';
  // The header checkbox compares two counts, not ids, so it relies on selectedMemoryIds holding no
  // duplicates and nothing outside unsyncedMemories. With 7 unsynced memories, 7 selected tick it,
  // 3 give the half-ticked state and 0 clear it.
  const selected = selectedMemoryIds.length;
  const total = unsyncedMemories.length;
  const remote = activeRemoteMachine(props.machinesState)?.name;
  const machine = remote ? ` ${remote} ` : '本机';
  // A hook, so it has to run on each render, before any conditional return.
  const workspaceLabel = useWorkspaceLabel();

  // With no groups, failure is tested before isLoading, so a reason that is still passed in stays
  // up while another scan runs. Its lang attribute marks the reason as Chinese in the English
  // interface too, which tells screen readers how to pronounce it.
  return (
    <>
      <StepHeader
        title={text('导入本地记忆（可选）', 'Import Local Memories (Optional)')}
        note={
          <div>
            {text(
              `把${machine} Agent 里已积累的记忆一次性带入工作台。点击下方按钮后会立刻进入工作台并在后台继续导入。`,
              `Bring existing memories from ${remote ? `the Agents on ${remote}` : 'your local Agents'} into Workspace. Clicking below opens Workspace immediately while import runs in the background.`,
            )}
            <p>{text(`同步至 ${workspaceLabel}`, `Sync to ${workspaceLabel}`)}</p>
          </div>
        }
      />
      {memoryGroups.length === 0 && props.failure ? (
        <Notice
          title={text(
            `暂时无法确定${machine}有哪些待导入的记忆`,
            `Can't tell now which memories on ${remote ?? 'this machine'} are new`,
          )}
          note={<span lang="zh-CN">{props.failure}</span>}
        />
      ) : memoryGroups.length === 0 && props.isLoading ? (
        <LoadingNote
          text={text(`正在扫描${machine}的记忆…`, `Scanning the memories on ${remote ?? 'this machine'}…`)}
        />
      ) : memoryGroups.length === 0 ? (
        <Notice
          title={text(
            `${machine}暂无待导入的新记忆`,
            remote ? `No new memories to import on ${remote}` : 'No new local memories to import',
          )}
          note={
            syncedMemoryCount > 0
              ? text(
                  `${machine}已有 ${syncedMemoryCount} 份记忆完成同步，可直接进入工作台。`,
                  `${syncedMemoryCount} local ${verb} already synced. You can open Workspace directly.`,
                )
              : text(
                  '后续使用 Agent 产生的记忆将自动沉淀到 Quorindale。',
                  'Memories created by your Agents will automatically sync to Quorindale.',
                )
          }
        />
      ) : (
        <Card
          title={
            <Checkbox
              checked={selected === total}
              indeterminate={selected > 0 && selected < total}
              onChange={(event) =>
                props.onSelectMemoryIds(event.target.checked ? unsyncedMemories.map(({ id }) => id) : [])
              }
            >
              {text(
                `已选 ${selected} / ${total} 份本地记忆`,
                `${selected} / ${total} local memories selected`,
              )}
            </Checkbox>
          }
          actions={text('按 Agent 来源聚合', 'Grouped by Agent')}
        >
          {memoryGroups.map((group) => (
            <MemoryGroup key={group.agentId} group={group} {...props} />
          ))}
        </Card>
      )}
      {memoryGroups.length > 0 && syncedMemoryCount > 0 && (
        <p className="kx-step-note">
          {text(
            `另有 ${syncedMemoryCount} 份本地记忆已同步，自动跳过。`,
            `${syncedMemoryCount} additional local ${verb} already synced and will be skipped.`,
          )}
        </p>
      )}
      {props.unsyncedSkills.length > 0 && <SkillsOption {...props} />}
    </>
  );
}

/**
 * Drawn only when there is at least one unsynced skill. The checkbox covers all of them together,
 * and opening the preview doesn't change the choice.
 */
function SkillsOption({
  language,
  unsyncedSkills,
  includeUnsyncedSkills,
  showSkillsPreview,
  onChangeIncludeUnsyncedSkills,
  onToggleSkillsPreview,
}: ImportMemoriesStepProps) {
  const text = textIn(language);
  // The full number of skills; the preview text shortens long lists and may name fewer.
  const count = unsyncedSkills.length;
  return (
    <Card
      title={
        <Checkbox
          checked={includeUnsyncedSkills}
          onChange={(event) => onChangeIncludeUnsyncedSkills(event.target.checked)}
        >
          {text(`顺带发布本机未同步技能（${count} 个）`, `Also publish unsynced local skills (${count})`)}
        </Checkbox>
      }
      actions={
        <Button type="text" size="small" onClick={onToggleSkillsPreview}>
          {showSkillsPreview ? text('收起 ▴', 'Hide ▴') : text('查看 ▾', 'View ▾')}
        </Button>
      }
    >
      {showSkillsPreview && <p className="kx-skills-preview">{skillsPreview(unsyncedSkills, language)}</p>}
    </Card>
  );
}
