import { expect, test } from 'vitest';
import { detectRemoteResourceKind } from './detect-remote-resource-kind';

test.each([
  ['example.com/a', 'unknown'],
  ['ftp://example.com/a.pdf', 'unknown'],
  ['pylo://bucket/a', 'pylo'],
  ['git@host:a/b', 'git'],
  ['ssh://host/a', 'git'],
  ['https://t.merrow.example./docx/1', 'merrow'],
  ['https://notmerrow.example/docx/1', 'webPage'],
  ['https://github.com/a/b', 'git'],
  ['https://github.com/a/b/blob/main/c.md', 'remoteFile'],
  ['https://github.com/a/b/issues/1', 'webPage'],
  ['https://gitlab.com/a/b/-/tree/main', 'git'],
  ['https://gitlab.com/a/b/-/blob/main/c', 'webPage'],
  ['https://dev.azure.com/a/b/_git/c', 'git'],
  ['https://dev.azure.com/a/b/_git/c?path=/d', 'webPage'],
  ['https://example.com/sitemap-1.xml', 'webFeed'],
  ['https://example.com/feed/', 'webFeed'],
  ['https://example.com/A.PDF', 'remoteFile'],
])('%s is detected as %s', (url, kind) => expect(detectRemoteResourceKind(url)).toBe(kind));
