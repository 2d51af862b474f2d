import { renderHook, waitFor } from '@testing-library/react';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { useResourcePermissions } from './use-resource-permissions';

const at = (name: string) => `halvet://resources/${name}`;

/** The server reports a node's name as the user's access to it, until `server.refuses`. */
function renderPermissions(name: string, acl: boolean) {
  const server = { refuses: false };
  const { fetch } = scriptedClient(({ query }) =>
    server.refuses ? refusal(403, 'PERMISSION_DENIED') : { access: query.uri?.split('/').at(-1) },
  );
  const { result, rerender } = renderHook(
    ({ node, refreshGeneration }) =>
      useResourcePermissions({ uri: at(node), acl, refreshGeneration, refresh() {} }),
    { initialProps: { node: name, refreshGeneration: 0 }, wrapper: providerWrapper({ fetch }) },
  );
  return {
    server,
    result,
    show: (node: string, refreshGeneration = 0) => rerender({ node, refreshGeneration }),
  };
}

test.each([
  ['manage', true, { canEdit: true, canDelete: true }],
  ['write', true, { canEdit: true, canDelete: false }],
  ['read', true, { canEdit: false, canDelete: false }],
  ['container', true, { canEdit: false, canDelete: false }],
  ['unheard-of', true, { canEdit: false, canDelete: false }],
  ['read', false, { canEdit: true, canDelete: true }],
])('the access %s, with access control on: %s', async (access, acl, expected) => {
  const { result } = renderPermissions(access, acl);
  await waitFor(() => expect(result.current).toMatchObject({ pending: false, ...expected }));
  const mayWrite = result.current.checkWrite(at(access), new AbortController().signal);
  expect(await mayWrite.catch(() => false)).toBe(expected.canEdit);
});

test('the level of one node never holds for the next', async () => {
  const { result, show } = renderPermissions('manage', true);
  await waitFor(() => expect(result.current.canDelete).toBe(true));
  show('read');
  expect(result.current).toMatchObject({ pending: true, canEdit: false, canDelete: false });
});

test('a level that the server refuses to confirm is gone', async () => {
  const { server, result, show } = renderPermissions('manage', true);
  await waitFor(() => expect(result.current.canDelete).toBe(true));
  server.refuses = true;
  show('manage', 1);
  await waitFor(() => expect(result.current).toMatchObject({ canEdit: false, canDelete: false }));
});
