import { gunzipSync, gzipSync } from 'node:zlib';
import type { WebSocket } from 'ws';

const SENTENCE = '把码头三号检票机的离线记录整理成一页说明。';
const CHARACTERS_PER_PACKET = 2;
const RESULT_TYPE = 9;
const WITH_SEQUENCE = 1;
const LAST = 2;

/** Transcribes a fixed sentence, revealing more of it with each audio packet. */
export function dictate(socket: WebSocket): (data: Buffer) => void {
  let packets = -1;
  return (data) => {
    const last = (data[1]! & LAST) !== 0;
    const size = data.readUInt32BE(8);
    // Decompress the audio only to detect corrupt packets.
    if (size > 0) gunzipSync(data.subarray(12, 12 + size));
    packets += 1;
    const text = last ? SENTENCE : SENTENCE.slice(0, packets * CHARACTERS_PER_PACKET);
    socket.send(resultFrame(packets + 1, text, last));
    if (last) socket.close();
  };
}

function resultFrame(sequence: number, text: string, last: boolean): Buffer {
  const payload = gzipSync(JSON.stringify({ result: { text } }));
  const head = Buffer.alloc(12);
  // One word of header, then type and flags, then JSON in gzip.
  head.set([0x11, (RESULT_TYPE << 4) | WITH_SEQUENCE | (last ? LAST : 0), 0x11, 0]);
  head.writeInt32BE(last ? -sequence : sequence, 4);
  head.writeUInt32BE(payload.length, 8);
  return Buffer.concat([head, payload]);
}
