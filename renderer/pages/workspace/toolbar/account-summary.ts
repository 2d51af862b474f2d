import { workspaceLabelOf } from '@renderer/connections/connection-label';
import { textIn } from '@renderer/language/pick-text';
import type { CredentialsState, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';

/** Describes the connected account for the account menu. */
export function accountSummary(
  snapshot: WorkspaceSnapshot,
  credentials: CredentialsState,
  language: InterfaceLanguage,
): { name: string; subtitle: string } {
  const text = textIn(language);
  const { connected, mode, selection, connectionLabel } = snapshot;
  if (!connected) {
    return {
      name: text('未连接', 'Not Connected'),
      subtitle: text('点击下方选择或添加连接', 'Select or add a connection below'),
    };
  }
  if (mode !== 'api-key') {
    return {
      name: connectionLabel || 'Quorindale',
      subtitle: workbenchLine(selection?.libraryName, language),
    };
  }
  const profile = credentials.profiles.find(({ id }) => id === credentials.activeProfileId);
  const accountId = profile?.accountId || selection?.spaceId || 'default';
  return {
    name: userIdOf(snapshot),
    subtitle: `${workspaceLabelOf(snapshot, credentials, language)} · ${accountId}`,
  };
}

export const userIdOf = ({ selection }: WorkspaceSnapshot): string =>
  selection?.userId || selection?.userName || 'default';

export const workbenchLine = (libraryName: string | undefined, language: InterfaceLanguage): string =>
  [textIn(language)('云端工作台', 'Cloud Workbench'), libraryName].filter(Boolean).join(' · ');
