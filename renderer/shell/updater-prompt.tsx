import './updater-prompt.css';
import { DownloadIcon, RestartIcon } from '@renderer/components/icons/line-icons';
import type { UpdaterState } from '@shared/desktop-kit-types';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useState } from 'react';
import { buildUpdaterPromptModel, type UpdaterPromptVariant } from './update-prompt-model';

export interface UpdaterPromptProps {
  variant: UpdaterPromptVariant;
  language: InterfaceLanguage;
  updaterState: UpdaterState | null;
  onDownloadUpdate: () => Promise<void>;
  onInstallUpdate: () => Promise<void>;
}

const ICON_SIZES: Record<UpdaterPromptVariant, number> = { rail: 16, sidebar: 15 };

/** Offers the next step of an update, and shows the download progress. */
export function UpdaterPrompt({
  variant,
  language,
  updaterState,
  onDownloadUpdate,
  onInstallUpdate,
}: UpdaterPromptProps) {
  const [isBusy, setBusy] = useState(false);
  const model = buildUpdaterPromptModel(updaterState, language, variant);
  if (!model) return null;
  const { status, action, label, secondaryLabel, tooltip, progress } = model;

  const run = async () => {
    setBusy(true);
    // A failure is reported through the updater's state.
    await (action === 'download' ? onDownloadUpdate() : onInstallUpdate()).catch(() => {});
    setBusy(false);
  };

  const Icon = status === 'downloaded' ? RestartIcon : DownloadIcon;
  const marks = {
    className: 'kx-updater-prompt',
    'data-updater-prompt': variant,
    'data-updater-status': status,
    'data-updater-action': action ?? 'none',
    'aria-label': tooltip,
  };
  const content = (
    <>
      <Icon size={ICON_SIZES[variant]} />
      <span>{label}</span>
      {secondaryLabel && <b>{secondaryLabel}</b>}
      {status === 'downloading' && <progress max={100} value={progress} aria-label={tooltip} />}
    </>
  );
  return (
    <Tooltip content={tooltip} placement="right">
      {action ? (
        <button type="button" {...marks} disabled={isBusy} aria-busy={isBusy} onClick={run}>
          {content}
        </button>
      ) : (
        <div role="status" {...marks}>
          {content}
        </div>
      )}
    </Tooltip>
  );
}
