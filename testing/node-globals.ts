import { TransformStream, WritableStream } from 'node:stream/web';
import { MessageChannel } from 'node:worker_threads';

// happy-dom has Node's classic streams under the first two names, and lacks the third.
Object.assign(globalThis, { TransformStream, WritableStream, MessageChannel });
