import { isRecord, parseJson } from '@shared/untyped-input';
import { withoutEarlierMessages } from '../parsers/zcode';
import { bytesInMemory, type LogBytes } from './long-lines';

const STEP_BYTES = 4_000_000;
const LINE_FEED = 0x0a;

/**
 * Shortens the rows of a ZCode log. Each repeats the whole conversation, so most sessions would count as very
 * long ones.
 */
export function withShortCalls({ size, read, close }: LogBytes): LogBytes {
  const rows: Buffer[] = [];
  let rest: Buffer = Buffer.alloc(0);
  for (let place = 0; place < size; place += STEP_BYTES) {
    const bytes = Buffer.concat([rest, read(place, Math.min(place + STEP_BYTES, size))]);
    let start = 0;
    for (let end = bytes.indexOf(LINE_FEED); end >= 0; end = bytes.indexOf(LINE_FEED, start)) {
      rows.push(shortened(bytes.subarray(start, end + 1)));
      start = end + 1;
    }
    rest = bytes.subarray(start);
  }
  return { ...bytesInMemory(Buffer.concat([...rows, shortened(rest)])), close };
}

function shortened(row: Buffer): Buffer {
  const call = parseJson(row.toString());
  return isRecord(call) ? Buffer.from(`${JSON.stringify(withoutEarlierMessages(call))}\n`) : row;
}
