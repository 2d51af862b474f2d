import { isPendingFile, isPendingSkill } from '@renderer/agent-model/held-assets';
import { fileState, type SyncState, skillState } from '@renderer/pages/agents/panels/sync/sync-state';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';

/** A file or a skill as its panel shows it. */
export interface Asset {
  id: string;
  title: string;
  preview: string;
  sizeBytes: number;
  updatedAt: string;
  state: SyncState;
  /** A batch of all pending assets includes it. */
  isPending: boolean;
  /** The effect of its own sync on the server's copy. */
  sync: 'send' | 'overwrite' | 'impossible';
  badge: string;
  /** Shown beside the selected item's title. */
  category: string;
  searchTexts: string[];
  /** The path of the file to read. */
  source: string;
  /** The path to open, or to copy on a remote machine. */
  location: string;
}

export const assetOfFile = (file: LocalMemoryItem, language: InterfaceLanguage): Asset => ({
  id: file.id,
  title: file.label,
  preview: file.preview,
  sizeBytes: file.sizeBytes,
  updatedAt: file.updatedAt,
  state: fileState(file, language),
  isPending: isPendingFile(file),
  sync: file.isTooLarge ? 'impossible' : 'send',
  badge: file.categoryLabel || file.project,
  category: file.categoryLabel,
  searchTexts: [file.label, file.project, file.preview, file.categoryLabel],
  source: file.filePath,
  location: file.filePath,
});

export const assetOfSkill = (skill: LocalSkillItem, language: InterfaceLanguage): Asset => ({
  id: skill.id,
  title: skill.name,
  preview: skill.description,
  sizeBytes: skill.sizeBytes,
  updatedAt: skill.updatedAt,
  state: skillState(skill, language),
  isPending: isPendingSkill(skill),
  sync: syncOfSkill(skill),
  badge: 'SKILL.md',
  category: '',
  searchTexts: [skill.name, skill.description],
  source: skill.skillFilePath,
  location: skill.dirPath,
});

function syncOfSkill({ isTooLarge, remoteSynced, remoteDifference }: LocalSkillItem): Asset['sync'] {
  if (isTooLarge) return 'impossible';
  return remoteSynced || remoteDifference === 'other-text' ? 'overwrite' : 'send';
}
