import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useState } from 'react';

/** Fullscreen here means filling the window; the platform's own fullscreen is not requested. */
export function useFullscreen(
  controlled: boolean | undefined,
  onChange: ((fullscreen: boolean) => void) | undefined,
) {
  const [own, setOwn] = useState(false);
  const isFullscreen = controlled ?? own;

  function toggle(): true {
    setOwn(!isFullscreen);
    onChange?.(!isFullscreen);
    return true;
  }

  useEscapeLayer(isFullscreen, toggle);
  return { isFullscreen, toggle };
}
