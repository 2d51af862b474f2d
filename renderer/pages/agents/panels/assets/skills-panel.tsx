import { textIn } from '@renderer/language/pick-text';
import { isNarrowed } from '@renderer/pages/agents/panels/list-filter';
import { skillStripTexts } from '@renderer/pages/agents/panels/sync/strip-texts';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { LocalSkillItem } from '@shared/local-assets';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { useMemo } from 'react';
import { assetOfSkill } from './asset';
import { AssetBrowser, type AssetPanelProps } from './asset-browser';

export interface SkillsPanelProps extends AssetPanelProps {
  skills: LocalSkillItem[];
}

/** Lists an agent's skills and publishes them to the server. */
export function SkillsPanel({ skills, ...props }: SkillsPanelProps) {
  const { language, agentName, isRemote, view } = props;
  const text = textIn(language);
  const assets = useMemo(() => skills.map((skill) => assetOfSkill(skill, language)), [skills, language]);
  return (
    <AssetBrowser
      {...props}
      assets={assets}
      texts={{
        strip: skillStripTexts(language),
        batchTitle: text('批量同步技能到 Quorindale', 'Batch Sync Skills'),
        scanning: isRemote
          ? text('正在扫描远端技能…', 'Scanning remote skills…')
          : text('正在扫描本机技能…', 'Scanning local skills…'),
        reading: text('正在读取 SKILL.md…', 'Reading SKILL.md…'),
        open: text('打开目录', 'Open Folder'),
        syncAgain: text('覆盖同步', 'Overwrite Sync'),
      }}
      empty={
        <EmptyState
          illustration={isNarrowed(view) ? 'search' : 'folder'}
          title={
            isNarrowed(view)
              ? text('没有符合条件的技能', 'No matching skills found')
              : text(`${agentName} 当前未检出本地技能包`, `No local skills detected for ${agentName}`)
          }
        />
      }
      onRead={DesktopApi.skillsHub.read}
    />
  );
}
