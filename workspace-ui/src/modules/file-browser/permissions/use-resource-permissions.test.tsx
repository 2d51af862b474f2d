import { renderHook, waitFor } from '@testing-library/react';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { useResourcePermissions } from './use-resource-permissions';

/** The server reports a node's name as the user's access to it. */
function renderPermissions(name: string, acl: boolean) {
  const { fetch } = scriptedClient(({ query }) => ({ access: query.uri?.split('/').at(-1) }));
  return renderHook(
    (node) =>
      useResourcePermissions({ uri: `halvet://resources/${node}`, acl, refreshGeneration: 0, refresh() {} }),
    { initialProps: name, wrapper: providerWrapper({ fetch }) },
  );
}

test.each([
  ['manage', true, { canEdit: true, canDelete: true }],
  ['write', true, { canEdit: true, canDelete: false }],
  ['read', true, { canEdit: false, canDelete: false }],
  ['unheard-of', true, { canEdit: false, canDelete: false }],
  ['read', false, { canEdit: true, canDelete: true }],
])('the access %s, with access control on: %s', async (access, acl, expected) => {
  const { result } = renderPermissions(access, acl);
  await waitFor(() => expect(result.current).toMatchObject({ pending: false, ...expected }));
});

test('the level of one node never holds for the next', async () => {
  const { result, rerender } = renderPermissions('manage', true);
  await waitFor(() => expect(result.current.canDelete).toBe(true));
  rerender('read');
  expect(result.current).toMatchObject({ pending: true, canEdit: false, canDelete: false });
});
