/*
 * Holds the sample arithmetic for voice audio: changing the rate, measuring loudness, and
 * converting between float samples, 16-bit bytes and base64.
 */
import { clamp } from '@ui-base/numbers/clamp';

/**
 * Equal rates return the given array itself, not a copy. From 48,000 to 16,000 Hz, output sample 2
 * is read at position 6.
 */
export function resampleLinear(samples: Float32Array, fromRate: number, toRate: number): Float32Array {
  if (fromRate === toRate) return samples;
  const length = Math.max(1, Math.round((samples.length * toRate) / fromRate));
  return Float32Array.from({ length }, (_, index) => interpolate(samples, (index * fromRate) / toRate));
}

/** Returns the value at a fractional position. */
export function interpolate(values: ArrayLike<number>, position: number): number {
  const index = Math.floor(position);
  // Past the last value there is no right neighbour, so the left one is held.
  const left = values[index] ?? 0;
  return left + ((values[index + 1] ?? left) - left) * (position - index);
}

/** Converts to signed 16-bit little-endian bytes. */
export function floatToPcm16(samples: Float32Array): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(samples.length * 2));
  samples.forEach((sample, index) => {
    // The signed range is uneven, so -1 becomes -32768 and 1 becomes 32767.
    view.setInt16(index * 2, clamp(sample, -1, 1) * (sample < 0 ? 32768 : 32767), true);
  });
  return new Uint8Array(view.buffer);
}

/** Returns a loudness from 0 to 1, scaled so that normal speech fills most of that range. */
export function rmsLevel(samples: Float32Array): number {
  const squares = samples.reduce((sum, sample) => sum + sample * sample, 0);
  // An RMS of 0.1 gives 0.5, and 0.2 or more gives 1. The length check avoids 0 / 0 for an empty
  // block.
  return samples.length ? Math.min(Math.sqrt(squares / samples.length) * 5, 1) : 0;
}

export const bytesToBase64 = (bytes: Uint8Array): string =>
  btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));

export function base64ToFloat32(base64: string): Float32Array<ArrayBuffer> {
  const view = new DataView(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)).buffer);
  // Bytes beyond the last full group of four are dropped, so 10 bytes give 2 samples.
  return Float32Array.from({ length: Math.floor(view.byteLength / 4) }, (_, index) =>
    view.getFloat32(index * 4, true),
  );
}
