export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}

/** Turns a smooth scroll into a jump for users who prefer reduced motion. */
export function respectMotionPreference(behavior: ScrollBehavior): ScrollBehavior {
  return behavior === 'smooth' && prefersReducedMotion() ? 'auto' : behavior;
}
