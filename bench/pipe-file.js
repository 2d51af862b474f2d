// Pipes a file into a form of the server, and prints how many milliseconds that took.
import { createReadStream, statSync } from 'node:fs';
import { request } from 'node:http';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';

const [file = '', url = '', apiKey] = process.argv.slice(2);
const BOUNDARY = 'piped'.repeat(6);
const head = Buffer.from(
  [
    `--${BOUNDARY}`,
    'Content-Disposition: form-data; name="file"; filename="piped.zip"',
    'Content-Type: application/zip',
    '\r\n',
  ].join('\r\n'),
);
const tail = Buffer.from(`\r\n--${BOUNDARY}--\r\n`);
const started = performance.now();
const upload = request(url, {
  method: 'POST',
  headers: {
    authorization: `Bearer ${apiKey}`,
    'content-type': `multipart/form-data; boundary=${BOUNDARY}`,
    'content-length': head.length + statSync(file).size + tail.length,
  },
});
const answer = new Promise((resolve) => upload.on('response', resolve));
await pipeline(async function* () {
  yield head;
  yield* createReadStream(file);
  yield tail;
}, upload);
const response = await answer;
await text(response);
if (response.statusCode !== 200) throw new Error(`The server answered ${response.statusCode}`);
console.log(performance.now() - started);
