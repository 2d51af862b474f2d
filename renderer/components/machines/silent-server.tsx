import { pickText } from '@renderer/language/pick-text';
import { UnknownState, type UnknownStateProps } from './unknown-state';

/** Says that the server can't tell which sessions, memory files or skills it has. */
export const SilentServer = (props: Omit<UnknownStateProps, 'title' | 'source'>) => (
  <UnknownState
    {...props}
    source="server"
    title={pickText(
      props.language,
      '暂时无法与服务器上的内容核对，部分同步状态未知',
      "Can't compare with the server now. Some items may be synced or not.",
    )}
  />
);
