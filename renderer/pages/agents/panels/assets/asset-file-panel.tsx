import './asset-file-panel.css';
import type { AgentAssetModule } from '@renderer/agent-model/asset-modules';
import { textIn } from '@renderer/language/pick-text';
import { isNarrowed } from '@renderer/pages/agents/panels/list-filter';
import { fileStripTexts } from '@renderer/pages/agents/panels/sync/strip-texts';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { LocalMemoryItem } from '@shared/local-assets';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { Button } from 'antd';
import { useMemo } from 'react';
import { assetOfFile } from './asset';
import { AssetBrowser, type AssetPanelProps } from './asset-browser';

export interface AssetFilePanelProps extends AssetPanelProps {
  moduleLabel: string;
  /** Absent for the memories that every agent has. */
  spec?: AgentAssetModule;
  files: LocalMemoryItem[];
  onRescan: () => void;
}

/** Lists an agent's memories or its agent-specific files. */
export function AssetFilePanel({ moduleLabel, spec, files, onRescan, ...props }: AssetFilePanelProps) {
  const { language, isRemote } = props;
  const text = textIn(language);
  const assets = useMemo(() => files.map((file) => assetOfFile(file, language)), [files, language]);
  const benefit = spec && text(spec.benefitZh, spec.benefitEn);
  return (
    <AssetBrowser
      {...props}
      assets={assets}
      isExclusive={spec !== undefined}
      texts={{
        strip: fileStripTexts(language, moduleLabel),
        batchTitle: isRemote
          ? text(`批量同步远端${moduleLabel}`, `Batch Sync Remote ${moduleLabel}`)
          : text(`批量同步${moduleLabel}`, `Batch Sync ${moduleLabel}`),
        scanning: isRemote
          ? text(`正在扫描远端${moduleLabel}…`, `Scanning remote ${moduleLabel}…`)
          : text(`正在扫描本机${moduleLabel}…`, `Scanning local ${moduleLabel}…`),
        reading: text('正在读取文件内容…', 'Reading file content…'),
        open: text('打开本地文件', 'Reveal File'),
        syncAgain: text('重新同步', 'Re-sync'),
      }}
      empty={<NoFiles {...props} {...{ moduleLabel, spec, benefit, onRescan }} />}
      note={
        benefit && (
          <aside className="kx-asset-benefit">
            <b>{text('为什么同步到 Quorindale？', 'Why sync to Quorindale?')}</b> {benefit}
          </aside>
        )
      }
      onRead={DesktopApi.memoryHub.read}
    />
  );
}

function NoFiles({
  language,
  agentName,
  view,
  moduleLabel,
  spec,
  benefit,
  onRescan,
}: Omit<AssetFilePanelProps, 'files'> & { benefit?: string }) {
  const text = textIn(language);
  return (
    <EmptyState
      illustration={isNarrowed(view) ? 'search' : 'documents'}
      title={
        isNarrowed(view)
          ? text(`没有符合条件的${moduleLabel}`, `No matching ${moduleLabel} found`)
          : text(
              `${agentName} 当前未检出${moduleLabel}文件`,
              `No ${moduleLabel} files detected for ${agentName}`,
            )
      }
      description={
        spec && (
          <>
            {benefit}
            <span className="kx-scanned-paths">
              {text('扫描路径：', 'Scanned paths:')}
              {spec.scannedPathsHint.map((path) => (
                <code key={path}>{path}</code>
              ))}
            </span>
          </>
        )
      }
      action={
        spec && (
          <Button size="small" onClick={onRescan}>
            {text('重新扫描', 'Rescan')}
          </Button>
        )
      }
    />
  );
}
