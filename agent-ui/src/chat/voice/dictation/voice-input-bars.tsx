/*
 * Draws one decorative bar for each level, hidden from assistive technology. The look of a bar
 * depends on its level, its neighbours and its place in the row.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { clamp } from '@ui-base/numbers/clamp';

export function VoiceInputBars({ levels }: { levels: readonly number[] }) {
  const className = useBlockClass('sender-voice-input-bars');
  return (
    <span aria-hidden className={className}>
      {[...levels.keys()].map((position) => {
        const { tone, height, opacity } = barLook(levels, position);
        return <span key={position} data-tone={tone} style={{ height, opacity }} />;
      })}
    </span>
  );
}

function barLook(levels: readonly number[], index: number) {
  const last = levels.length - 1;
  const level = levels[index]!;
  // A bar at either end has one neighbour and uses its own level for the other.
  const smoothed = clamp(
    0.22 * (levels[index - 1] ?? level) + 0.56 * level + 0.22 * (levels[index + 1] ?? level),
    0,
    1,
  );
  const wave = (angle: number) => (Math.sin(angle) + 1) / 2;
  if (smoothed <= 0.02) {
    // Silent bars rest in a low wave that fades towards both ends.
    const height = Math.round(5 + 6 * wave((index / Math.max(1, last)) * 2.75 * Math.PI));
    return {
      tone: 'idle',
      height,
      opacity: 0.18 + 0.18 * Math.min((Math.min(index, last - index) + 1) / 7, 1),
    };
  }
  const recency = (index + 1) / levels.length;
  const strength = Math.min(smoothed ** 0.58 * (0.82 + 0.28 * wave(0.9 * index)), 1);
  // Bars further right count as more recent and turn strong sooner: strength 0.6 gives 0.74 at the
  // right end, but 0.67 halfway.
  return {
    tone: strength + 0.14 * recency > 0.72 ? 'strong' : 'active',
    height: Math.round(8 + 16 * strength),
    opacity: 0.44 + 0.36 * strength + 0.18 * recency,
  };
}
