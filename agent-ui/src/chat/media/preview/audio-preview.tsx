/*
 * Plays one audio file with a button, a title and the time left. The audio element owns the
 * playback state: the button just calls play or pause, and the element's events copy its position
 * and paused flag back into React. Raw PCM is downloaded and wrapped as WAV, and until that is
 * done the element has the original address.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { formatClock } from '../durations';
import { AudioIcon } from '../media-icons';
import { isWav, pcmFormatOf, pcmToWavBlob } from './pcm';

interface AudioPreviewProps {
  src: string;
  mime?: string;
  title?: string;
}

/** A small player. Give it a `key` that changes with the source. */
export function AudioPreview({ src, mime = '', title }: AudioPreviewProps) {
  const t = useAgenticTranslation('preview');
  const block = useBlockClass('preview-audio');
  const audioRef = useRef<HTMLAudioElement>(null);
  const playableSrc = usePlayableSrc(src, mime);
  const [{ remaining, isPlaying }, setProgress] = useState({ remaining: 0, isPlaying: false });
  const shownTitle = title || t('audio.defaultTitle');

  // A file of 12.7 seconds at 3.2 gives ceil(12 - 3.2) = 9, and the count reaches 0 at the 12
  // second mark. A duration that is still unknown or endless counts as 0.
  const sync = ({ currentTarget: { duration, currentTime, paused } }: SyntheticEvent<HTMLAudioElement>) =>
    setProgress({
      remaining: Number.isFinite(duration) ? Math.ceil(Math.floor(duration) - currentTime) : 0,
      isPlaying: !paused,
    });
  const toggle = () => {
    // The browser may refuse to play; the player then just stays paused.
    if (audioRef.current?.paused) audioRef.current.play().catch(() => {});
    else audioRef.current?.pause();
  };

  return (
    <div className={block}>
      {/* biome-ignore lint/a11y/useMediaCaption: the user's own attachment has no captions */}
      <audio
        ref={audioRef}
        src={playableSrc}
        preload="metadata"
        autoPlay
        onLoadedMetadata={sync}
        onTimeUpdate={sync}
        onPlay={sync}
        onPause={sync}
        onEnded={sync}
      />
      <button
        type="button"
        aria-label={shownTitle}
        aria-pressed={isPlaying}
        className={`${block}-play`}
        onClick={toggle}
      >
        <AudioIcon aria-hidden={!isPlaying} aria-label={isPlaying ? t('audio.gifAlt') : undefined} />
      </button>
      <span className={`${block}-title`}>{shownTitle}</span>
      <span className={`${block}-time`}>{formatClock(remaining)}</span>
    </div>
  );
}

/** Raw PCM is fetched and given a WAV header. If that fails, the browser gets the address as it is. */
function usePlayableSrc(src: string, mime: string): string {
  const [wrapped, setWrapped] = useState<string>();
  useEffect(() => {
    const format = pcmFormatOf(src, mime);
    if (!format) return;
    const controller = new AbortController();
    let url: string | undefined;
    const wrap = async () => {
      const response = await fetch(src, { signal: controller.signal });
      const bytes = await response.arrayBuffer();
      // The signal is checked again after the waits, because a URL made after the clean-up would
      // never be revoked. Failed responses and bytes that already have a WAV header leave the
      // original address in place.
      if (controller.signal.aborted || !response.ok || isWav(bytes)) return;
      url = URL.createObjectURL(pcmToWavBlob(bytes, format));
      setWrapped(url);
    };
    wrap().catch(() => {});
    return () => {
      controller.abort();
      if (url) URL.revokeObjectURL(url);
    };
  }, [src, mime]);
  // `wrapped` isn't reset when `src` changes, so it is the remount through `key` that drops the
  // old, already revoked URL.
  return wrapped ?? src;
}
