import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '../texts/agentic-locale';

/** Returns the timeline's translator, and a function that prefixes its class names. */
export function useActivityLook() {
  const prefix = useBlockClass('activity');
  return {
    t: useAgenticTranslation('activityTimeline'),
    classes: (...names: (string | false)[]) =>
      names.flatMap((name) => (name ? `${prefix}-${name}` : [])).join(' '),
  };
}
