export interface GlowBox {
  width: number;
  height: number;
  radius: number;
  border: number;
}

const MIN_STROKE = 1.5;
const MIN_DASH = 8;
const LAYER_COUNT = 12;

/** Returns the rounded rectangle along which the light runs. */
export function glowTrack(box: GlowBox) {
  const stroke = Math.max(box.border, MIN_STROKE);
  const inset = stroke / 2;
  const corner = Math.max(box.radius - box.border - inset, 0);
  const width = Math.max(box.width - stroke, 0);
  const height = Math.max(box.height - stroke, 0);
  const perimeter = width && height ? 2 * (width + height) - 8 * corner + 2 * Math.PI * corner : 0;
  return { stroke, inset, corner, width, height, perimeter };
}

/** Returns dashes around one centre that get longer and fainter, so that the light fades at both ends. */
export function glowLayers(perimeter: number, segment: number) {
  const length = Math.max(perimeter * segment, 0);
  const fractions = Array.from({ length: LAYER_COUNT }, (_, index) => index / (LAYER_COUNT - 1));
  const weight = (fraction: number) => Math.exp(-4 * fraction);
  const total = fractions.reduce((sum, fraction) => sum + weight(fraction), 0);
  return fractions.map((fraction) => {
    const dash = Math.max(length * (0.5 + 0.5 * fraction), MIN_DASH);
    return {
      dash,
      gap: Math.max(perimeter - dash, 0),
      start: (length - dash) / 2,
      opacity: weight(fraction) / total,
    };
  });
}
