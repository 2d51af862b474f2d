import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { useAgenticTranslation } from '../texts/agentic-locale';

/** Returns the timeline's translator, and a function that prefixes its class names. */
export function useActivityLook() {
  const prefix = useViewerConfig().getPrefixCls('activity');
  return {
    t: useAgenticTranslation('activityTimeline'),
    classes: (...names: (string | false)[]) =>
      names.flatMap((name) => (name ? `${prefix}-${name}` : [])).join(' '),
  };
}
