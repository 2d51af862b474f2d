/*
 * Offers a way to the end of the list once the reader is further from it than a threshold. A click
 * turns on following the end, scrolls there, and turns following off again unless the scroll
 * settles. A host's own `render` gets the same state and click handler as the default button.
 */
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { useObservable } from '@ui-base/state/use-observable';
import type { Observable } from '@ui-base/state/value-store';
import { respectMotionPreference } from '@ui-base/theme/reduced-motion';
import { useRef, useState } from 'react';
import { ScrollDownIcon } from '../../chat-icons';
import { useAgenticTranslation } from '../../texts/agentic-locale';
import type { ScrollCommands, ScrollLocation } from '../scroll-types';
import type { ScrollToLatestOptions } from './chat-message-list-props';

interface ScrollToLatestProps {
  options: ScrollToLatestOptions;
  active: boolean;
  locations: Observable<ScrollLocation | undefined>;
  scrollToEnd: ScrollCommands['scrollToEnd'];
  onFollowChange(follows: boolean): void;
}

/**
 * Pixels kept between the button and the list's end inset.
 */
const GAP = 16;

export function ScrollToLatestButton({
  options,
  active,
  locations,
  scrollToEnd,
  onFollowChange,
}: ScrollToLatestProps) {
  const { threshold = 150, behavior = 'smooth' } = options;
  const { getPrefixCls } = useViewerConfig();
  const t = useAgenticTranslation('messageList');
  const location = useObservable(locations);
  const [pending, setPending] = useState(false);
  const clickCount = useRef(0);
  // An unknown location counts as distance 0. With the default threshold, 150 pixels still hide
  // the button and 151 show it.
  const visible = active && (location?.distanceFromEnd ?? 0) > threshold;

  const onClick = async () => {
    if (!active) return;
    // A custom button can be clicked again while a scroll is pending; only the latest click may
    // then change the state.
    const click = ++clickCount.current;
    onFollowChange(true);
    setPending(true);
    const { status } = await scrollToEnd({ behavior: respectMotionPreference(behavior) });
    if (click !== clickCount.current) return;
    if (status !== 'settled') onFollowChange(false);
    setPending(false);
  };

  // Called even while `visible` is false, so hiding a custom button is up to the host.
  if (options.render) return options.render({ location, visible, pending, onClick });
  return (
    <button
      type="button"
      className={getPrefixCls('message-list-components-chat-scroll-to-latest-appearance-1')}
      style={{ bottom: (location?.viewportEndInset ?? 0) + GAP }}
      aria-label={t('aria.scrollToBottom')}
      aria-hidden={!visible}
      tabIndex={visible ? 0 : -1}
      disabled={pending}
      data-chat-message-list-scroll-to-latest=""
      onClick={onClick}
    >
      {pending ? <LoadingIcon /> : <ScrollDownIcon />}
    </button>
  );
}
