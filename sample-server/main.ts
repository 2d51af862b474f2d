import { parseArgs } from 'node:util';
import { directoryContent } from './directory-content';
import type { ServiceName } from './server-record';
import { startSampleServer } from './start';

const { values } = parseArgs({
  options: {
    'api-key': { type: 'string' },
    email: { type: 'string' },
    password: { type: 'string' },
    /** Such as `api=8123`. */
    port: { type: 'string', multiple: true, default: [] },
    folder: { type: 'string' },
    /** A local directory to add to the shared resources. */
    content: { type: 'string', multiple: true, default: [] },
    'task-ms': { type: 'string' },
    'word-ms': { type: 'string' },
  },
});

const ports = values.port.map((port) => port.split('=') as [ServiceName, string]);
const { close, ...record } = await startSampleServer({
  apiKey: values['api-key'],
  email: values.email,
  password: values.password,
  ports: Object.fromEntries(ports.map(([service, port]) => [service, Number(port)])),
  folder: values.folder,
  content: values.content.flatMap(directoryContent),
  taskStageMs: numberOf(values['task-ms']),
  botWordMs: numberOf(values['word-ms']),
});
// Programs that start the server read this line.
console.log(JSON.stringify(record));
console.log(`\nSample server for development. Start page: ${record.control}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await close();
    process.exit();
  });
}

function numberOf(text: string | undefined): number | undefined {
  return text === undefined ? undefined : Number(text);
}
