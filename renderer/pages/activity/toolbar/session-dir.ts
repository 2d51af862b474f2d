import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionDetail } from '@shared/sessions';

/** Returns no directory while the detail still belongs to another session. */
export function sessionDirOf(
  detail: SessionDetail | null,
  selectedSessionId: string | null,
): string | undefined {
  const isShown = selectedSessionId === null || detail?.summary.id === selectedSessionId;
  return isShown ? detail?.kxSessionUri : undefined;
}

interface SessionDirState {
  connected: boolean;
  kxSessionUri?: string;
  loading: boolean;
  loadingDetail: boolean;
  selectedSessionId: string | null;
}

/** Returns the tooltip that says where the session's directory opens, or why it can't. */
export function sessionDirHint(
  { connected, kxSessionUri, loading, loadingDetail, selectedSessionId }: SessionDirState,
  language: InterfaceLanguage,
): { uri?: string; tooltip: string } {
  const text = (chinese: string, english: string) => ({ tooltip: pickText(language, chinese, english) });
  if (!connected) {
    return text(
      '请先连接 Quorindale 服务后再定位 Session 目录',
      'Connect to Quorindale first to open the session directory',
    );
  }
  if (kxSessionUri && !loadingDetail) {
    return {
      uri: kxSessionUri,
      ...text(
        `在工作台定位 KX Session 目录：${kxSessionUri}`,
        `Open KX Session directory in Workspace: ${kxSessionUri}`,
      ),
    };
  }
  if (loading || loadingDetail) {
    return text('正在定位当前会话对应的 KX Session 目录…', 'Resolving KX Session directory…');
  }
  return selectedSessionId === null
    ? text('请先选择一个会话', 'Select a session first')
    : text(
        '当前连接的 Quorindale 服务中未找到该会话目录（尚未捕获或尚未同步到当前连接）',
        'No matching KX session directory found on the current connection',
      );
}
