import { isPendingFile, isPendingSkill } from '@renderer/agent-model/held-assets';
import { toggleId } from '@renderer/agent-model/ticked-ids';
import type { OnboardingWizardProps } from '@renderer/pages/page-props';
import type { BackgroundImportRequest } from '@renderer/state/app-controller';
import type { LocalMemoryItem } from '@shared/local-assets';
import { useState } from 'react';
import { groupMemories } from './memory-import';

/** Holds the selection of local memories and skills to import when onboarding ends. */
export function useMemoryImport({ memories, skills }: Pick<OnboardingWizardProps, 'memories' | 'skills'>) {
  const [tickedIds, setTickedIds] = useState<string[]>();
  const [expandedMemoryGroups, setExpandedMemoryGroups] = useState<Record<string, boolean>>({});
  const [includeUnsyncedSkills, setIncludeUnsyncedSkills] = useState(false);
  const [showSkillsPreview, setShowSkillsPreview] = useState(false);

  const unsyncedMemories = memories.filter(isPendingFile);
  const unsyncedSkills = skills.filter(isPendingSkill);
  if (!tickedIds && unsyncedMemories.length > 0) setTickedIds(idsOf(unsyncedMemories));

  // Drop items that were synced in the meantime.
  const unsyncedIds = new Set(idsOf(unsyncedMemories));
  const selectedMemoryIds = (tickedIds ?? []).filter((id) => unsyncedIds.has(id));
  const request: BackgroundImportRequest = {
    memoryIds: selectedMemoryIds,
    skillIds: includeUnsyncedSkills ? idsOf(unsyncedSkills) : [],
  };

  return {
    request,
    hasPendingImports: unsyncedMemories.length + unsyncedSkills.length > 0,
    hasSelectedImports: request.memoryIds.length + request.skillIds.length > 0,
    view: {
      memoryGroups: groupMemories(unsyncedMemories),
      unsyncedMemories,
      syncedMemoryCount: memories.filter(({ syncUpToDate }) => syncUpToDate).length,
      selectedMemoryIds,
      expandedMemoryGroups,
      unsyncedSkills,
      includeUnsyncedSkills,
      showSkillsPreview,
      onSelectMemoryIds: setTickedIds,
      onToggleMemoryGroup: (files: LocalMemoryItem[], selected: boolean) =>
        setTickedIds(idsOf(files).reduce((ids, id) => toggleId(ids, id, selected), selectedMemoryIds)),
      onToggleMemoryFile: (id: string, selected: boolean) =>
        setTickedIds(toggleId(selectedMemoryIds, id, selected)),
      onToggleExpandMemoryGroup: (agentId: string) =>
        setExpandedMemoryGroups({ ...expandedMemoryGroups, [agentId]: !expandedMemoryGroups[agentId] }),
      onChangeIncludeUnsyncedSkills: setIncludeUnsyncedSkills,
      onToggleSkillsPreview: () => setShowSkillsPreview(!showSkillsPreview),
    },
  };
}

const idsOf = (items: { id: string }[]) => items.map(({ id }) => id);
