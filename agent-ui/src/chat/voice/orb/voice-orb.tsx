/*
 * Runs the orb's animation outside React's rendering. One effect creates the renderer at mount and
 * starts a frame loop, which reads the newest props through an effect event and eases them in
 * local variables. A change of props therefore never restarts the loop. The fallback span is
 * rendered in either case, and `has-webgl` tells the styles that the canvas is in use.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { clamp } from '@ui-base/numbers/clamp';
import { classNames } from '@ui-base/text/class-names';
import { prefersReducedMotion } from '@ui-base/theme/reduced-motion';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { RealtimeVoicePhase } from '../realtime/realtime-types';
import { createOrbRenderer } from './orb-renderer';

interface VoiceOrbProps {
  phase: RealtimeVoicePhase;
  inputLevel: number;
  compact?: boolean;
}

/** The shader gets a phase as its index here. */
const PHASES: RealtimeVoicePhase[] = [
  'idle',
  'connecting',
  'listening',
  'user-speaking',
  'thinking',
  'assistant-speaking',
  'error',
];
const RESTING_LEVEL = 0.14;
const REVEAL_MS = 680;

/** The animated sphere that stands for a call. Without WebGL2 it is a plain disc. */
export function VoiceOrb({ phase, inputLevel, compact }: VoiceOrbProps) {
  const block = useBlockClass('sender-voice-orb');
  const canvasRef = useRef<HTMLCanvasElement>(null);
  const [hasWebgl, setHasWebgl] = useState(false);
  const targetAt = useEffectEvent((time: number) => ({ phase, level: targetLevel(phase, inputLevel, time) }));

  useEffect(() => {
    const renderer = createOrbRenderer(canvasRef.current!);
    if (!renderer) return;
    setHasWebgl(true);
    const isStill = prefersReducedMotion();
    const startedAt = performance.now();
    let previous = startedAt;
    let level = RESTING_LEVEL;
    let speaking = 0;

    let frame = requestAnimationFrame(function draw(time) {
      // The first frame's time can lie before `startedAt`, and a background tab can pause for
      // long. The clamp prevents a negative step or a jump.
      const seconds = clamp((time - previous) / 1000, 0, 0.05);
      const target = targetAt(time);
      previous = time;
      // This easing doesn't depend on the frame rate: a step of 50 ms closes about 16% of the gap.
      level += (target.level - level) * (1 - Math.exp(-3.6 * seconds));
      speaking += (Number(target.phase === 'user-speaking') - speaking) * (1 - Math.exp(-3 * seconds));
      renderer.render({
        uTime: isStill ? 0 : time / 1000,
        uReveal: isStill ? 1 : (time - startedAt) / REVEAL_MS,
        uPhase: PHASES.indexOf(target.phase),
        uLevel: level,
        uSpeaking: speaking,
      });
      // With reduced motion a single frame is drawn, fully revealed.
      if (!isStill) frame = requestAnimationFrame(draw);
    });
    return () => {
      cancelAnimationFrame(frame);
      renderer.dispose();
    };
  }, []);

  return (
    <span data-phase={phase} className={classNames(block, compact && 'is-compact', hasWebgl && 'has-webgl')}>
      <span className={`${block}-fallback`} />
      <canvas ref={canvasRef} className={`${block}-canvas`} />
    </span>
  );
}

/**
 * An input level of 0.5 gives 0.47 while the user speaks. For the assistant, two slow waves keep
 * it between 0.32 and 0.56.
 */
function targetLevel(phase: RealtimeVoicePhase, inputLevel: number, time: number): number {
  if (phase === 'assistant-speaking')
    return 0.44 + 0.08 * Math.sin(0.00135 * time) + 0.04 * Math.sin(0.00053 * time);
  return phase === 'user-speaking' ? 0.16 + 0.62 * clamp(inputLevel, 0, 1) : RESTING_LEVEL;
}
