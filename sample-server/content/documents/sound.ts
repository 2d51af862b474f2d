const RATE = 16_000;
const BYTES_PER_SAMPLE = 2;

/** Builds a WAV of consecutive tones. A frequency of 0 is silence. */
export function tones(notes: { hertz: number; seconds: number }[]): Buffer {
  const samples = notes.flatMap(({ hertz, seconds }) => {
    const count = Math.round(seconds * RATE);
    // Fade each tone in and out, or it would click.
    const loudness = (index: number) => Math.min(1, index / 200, (count - index) / 200) * 9_000;
    return Array.from({ length: count }, (_, index) =>
      Math.round(loudness(index) * Math.sin((2 * Math.PI * hertz * index) / RATE)),
    );
  });
  const header = Buffer.alloc(44);
  const length = samples.length * BYTES_PER_SAMPLE;
  header.write('RIFF', 0);
  header.writeUInt32LE(36 + length, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20); // uncompressed
  header.writeUInt16LE(1, 22); // one channel
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(RATE * BYTES_PER_SAMPLE, 28);
  header.writeUInt16LE(BYTES_PER_SAMPLE, 32);
  header.writeUInt16LE(8 * BYTES_PER_SAMPLE, 34);
  header.write('data', 36);
  header.writeUInt32LE(length, 40);
  return Buffer.concat([header, Buffer.from(Int16Array.from(samples).buffer)]);
}
