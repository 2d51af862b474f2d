import type { PackedMessage } from './large-message';

/** Encoding this many characters takes a few milliseconds. */
const SLICE_LENGTH = 1024 * 1024;

/** Encodes a message for sending, in slices between which the page can draw and answer. */
export async function messageBlob(pieces: PackedMessage): Promise<Blob> {
  const parts: BlobPart[] = [];
  for (const piece of pieces) {
    if (typeof piece !== 'string') {
      parts.push(piece);
      continue;
    }
    for (let start = 0; start < piece.length; ) {
      if (start) await nextTask();
      // The two halves of one character must stay in one slice.
      const cutsCharacter = (piece.codePointAt(start + SLICE_LENGTH - 1) ?? 0) > 0xffff;
      const end = start + SLICE_LENGTH + (cutsCharacter ? 1 : 0);
      parts.push(new Blob([new TextEncoder().encode(piece.slice(start, end))]));
      start = end;
    }
  }
  return new Blob(parts);
}

/** Unlike a timer, a message isn't delayed in a hidden window. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
