import { TransformStream, WritableStream } from 'node:stream/web';

// happy-dom puts Node's classic streams under these names.
Object.assign(globalThis, { TransformStream, WritableStream });
