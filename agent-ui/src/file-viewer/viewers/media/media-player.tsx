/*
 * Plays one audio or video URL under a media-chrome control bar and passes what it learns to its
 * parent through callbacks. The media element asks for metadata only; its arrival calls
 * onMetadata, a change of length calls onDuration and a load error calls onError. For a video, a
 * timer also calls onError if nothing has been read by then, so a parent must accept that callback
 * more than once.
 */
import 'media-chrome/lang/zh-CN.js';
import {
  MediaControlBar,
  MediaController,
  MediaFullscreenButton,
  MediaMuteButton,
  MediaPipButton,
  MediaPlayButton,
  MediaTimeDisplay,
  MediaTimeRange,
  MediaVolumeRange,
} from 'media-chrome/react';
import { MediaPlaybackRateMenu, MediaPlaybackRateMenuButton } from 'media-chrome/react/menu';
import { type SyntheticEvent, useEffect, useEffectEvent, useRef } from 'react';
import { normalizeViewerLocale } from '../../config/viewer-labels';

interface MediaPlayerProps {
  kind: 'audio' | 'video';
  url: string;
  locale: string;
  onMetadata(): void;
  /** In seconds; 0 while the duration is unknown or endless. */
  onDuration(duration: number): void;
  onError(): void;
}

const RATES = { audio: [0.5, 0.75, 1, 1.5, 2], video: [0.5, 0.75, 1, 1.25, 1.5, 2] };
/** A video in a format that the platform cannot read may stall without an error. */
const VIDEO_METADATA_TIMEOUT_MS = 6000;

export function MediaPlayer({ kind, url, locale, onMetadata, onDuration, onError }: MediaPlayerProps) {
  const Media = kind;
  const mediaRef = useRef<HTMLVideoElement>(null);

  // As an effect event, this uses the latest `onError` without making it a dependency. A parent
  // that passes a new callback on each render therefore does not restart the timer.
  const failIfStalled = useEffectEvent(() => {
    if (mediaRef.current?.readyState === HTMLMediaElement.HAVE_NOTHING) onError();
  });
  useEffect(() => {
    if (kind !== 'video') return;
    const timer = setTimeout(() => failIfStalled(), VIDEO_METADATA_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [kind]);

  function reportDuration({ currentTarget: { duration } }: SyntheticEvent<HTMLMediaElement>): void {
    // An endless stream has the duration Infinity, and an element without metadata has NaN. Both
    // become 0, which the media viewer takes as not ready for range selection.
    onDuration(Number.isFinite(duration) ? duration : 0);
  }

  return (
    <MediaController
      audio={kind === 'audio'}
      lang={normalizeViewerLocale(locale) === 'zh-CN' ? 'zh-CN' : 'en'}
    >
      <Media
        ref={mediaRef}
        slot="media"
        src={url}
        preload="metadata"
        onLoadedMetadata={onMetadata}
        onDurationChange={reportDuration}
        onError={onError}
      />
      <MediaPlaybackRateMenu hidden anchor="auto" rates={RATES[kind]} />
      <MediaControlBar>
        <MediaPlayButton />
        <MediaTimeDisplay showDuration />
        <MediaTimeRange />
        <MediaMuteButton />
        <MediaVolumeRange />
        <MediaPlaybackRateMenuButton />
        {kind === 'video' && <MediaPipButton />}
        {kind === 'video' && <MediaFullscreenButton />}
      </MediaControlBar>
    </MediaController>
  );
}
