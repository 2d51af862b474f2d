export interface PcmFormat {
  sampleRate: number;
  channels: number;
}

const HEADER_SIZE = 44;
const BYTES_PER_SAMPLE = 2;

/** Returns the format of raw 16-bit audio, or nothing when the audio is in a format that the browser plays. */
export function pcmFormatOf(src: string, mimeType: string): PcmFormat | undefined {
  if (!/audio\/(pcm|l16)/i.test(mimeType) && !/^[^?#]*\.pcm([?#]|$)/i.test(src)) return undefined;
  return {
    sampleRate: Number(/\brate\s*=\s*(\d+)/i.exec(mimeType)?.[1]) || 16_000,
    channels: Number(/\bchannels\s*=\s*(\d+)/i.exec(mimeType)?.[1]) || 1,
  };
}

export function isWav(bytes: ArrayBuffer): boolean {
  return /^RIFF.{4}WAVE$/s.test(String.fromCharCode(...new Uint8Array(bytes.slice(0, 12))));
}

export function pcmToWavBlob(pcm: ArrayBuffer, { sampleRate, channels }: PcmFormat): Blob {
  const header = new Uint8Array(HEADER_SIZE);
  const view = new DataView(header.buffer);
  const writeText = (offset: number, text: string) => header.set(new TextEncoder().encode(text), offset);
  writeText(0, 'RIFF');
  view.setUint32(4, HEADER_SIZE - 8 + pcm.byteLength, true);
  writeText(8, 'WAVEfmt ');
  // The format block is 16 bytes long, and format 1 is PCM.
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, channels, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * channels * BYTES_PER_SAMPLE, true);
  view.setUint16(32, channels * BYTES_PER_SAMPLE, true);
  view.setUint16(34, BYTES_PER_SAMPLE * 8, true);
  writeText(36, 'data');
  view.setUint32(40, pcm.byteLength, true);
  return new Blob([header, pcm], { type: 'audio/wav' });
}
