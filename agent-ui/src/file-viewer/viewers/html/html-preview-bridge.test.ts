import { createHash } from 'node:crypto';
import { HTML_BRIDGE_HASH } from '@shared/html-bridge-hash';
import { expect, test } from 'vitest';
import script from './html-preview-bridge.js?raw';

test('the hash that the content policy allows is that of the script', () => {
  // The HTML parser turns CR LF into LF before the browser hashes the script.
  const digest = createHash('sha256').update(script.replaceAll('\r\n', '\n')).digest('base64');
  expect(HTML_BRIDGE_HASH).toBe(`sha256-${digest}`);
});
