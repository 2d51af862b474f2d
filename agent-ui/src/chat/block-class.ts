import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';

/** Returns a class name with the package's prefix: `useBlockClass('sender')` is `drux-agentic-sender`. */
export function useBlockClass(name: string): string {
  return useViewerConfig().getPrefixCls(name);
}
