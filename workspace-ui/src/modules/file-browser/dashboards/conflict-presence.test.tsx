import { renderHook, waitFor } from '@testing-library/react';
import { directoryEntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { summarizeWikiConflicts } from '@workspace-ui/server/wiki-conflicts';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { refusal, type ScriptedRequest, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { createSearchPresence } from './search-presence';
import { useDashboardDescriptors } from './use-dashboard-descriptors';
import { useDashboardHint } from './use-dashboard-hint';

const WIKI = 'halvet://resources/wiki';
const ROWS = [
  directoryEntryRow({ uri: WIKI, isDir: true, tags: ['compile_target=true'] }),
  directoryEntryRow({ uri: `${WIKI}/a`, isDir: true }),
  directoryEntryRow({ uri: `${WIKI}/b`, isDir: true }),
  directoryEntryRow({ uri: `${WIKI}-notes`, isDir: true }),
];
const SOURCES = {
  rows: ROWS,
  rootUri: 'halvet://',
  identifyUri: (uri: string) => uri,
  refreshGeneration: 0,
  canViewWiki: true,
  listedWritableUris: new Set<string>(),
};
const hits = (...files: string[]) => ({
  resources: files.map((file) => ({ uri: `${WIKI}/${file}`, level: 2 })),
});

/** The conflict marks of the rows that have a dashboard. */
function useMarks() {
  const dashboardHint = useDashboardHint({ rows: ROWS, resourceType: 'unknown', generation: 0 });
  const { dashboards } = useDashboardDescriptors({ ...SOURCES, dashboardHint }, false, 0);
  return [...dashboards.values()].map((dashboard) => dashboard.kind === 'wiki' && dashboard.pendingConflicts);
}

test('each mount asks the server for the marks, also with a warm cache', async () => {
  let answer = hits('a/deep/page.md');
  const wrapper = providerWrapper({ fetch: scriptedClient(() => answer).fetch });
  const first = renderHook(useMarks, { wrapper });
  await waitFor(() => expect(first.result.current).toEqual([true, true, false]));
  first.unmount();

  answer = hits();
  const second = renderHook(useMarks, { wrapper });
  await waitFor(() => expect(second.result.current).toEqual([false, false, false]));
});

test('a server without the search by tag is walked instead', async () => {
  const listings: Record<string, object[]> = {
    [WIKI]: [{ uri: `${WIKI}/b/`, isDir: true }],
    [`${WIKI}/b`]: [{ uri: `${WIKI}/b/page.md`, tags: ['has_conflict=true'] }],
  };
  const server = ({ path, query }: ScriptedRequest) =>
    path === '/fs/ls' ? listings[query.uri!] : refusal(501, 'UNIMPLEMENTED');
  const { result } = renderHook(useMarks, {
    wrapper: providerWrapper({ fetch: scriptedClient(server).fetch }),
  });
  await waitFor(() => expect(result.current).toEqual([true, false, true]));
});

test('a tag counts only when it is newer than the search, and a limited search never says "none"', () => {
  const presence = (limited: boolean) =>
    createSearchPresence(
      [
        {
          directory: WIKI,
          summary: { files: [], conflictFileCount: 0, limited },
          flaggedOnArrival: new Set([`${WIKI}/old.md`]),
        },
      ],
      new Set([`${WIKI}/old.md`, `${WIKI}/new.md`]),
      (uri) => uri,
    );
  expect([`${WIKI}/old.md`, `${WIKI}/new.md`].map(presence(false))).toEqual([false, true]);
  expect(presence(true)(WIKI)).toBeUndefined();
});

test.each([
  [{ total: 0 }, { files: [], limited: false }],
  [
    { ...hits('b.md', 'a.md', 'b.md', ''), total: 5 },
    { files: [`${WIKI}/a.md`, `${WIKI}/b.md`], limited: true },
  ],
  [null, { message: 'Invalid Wiki conflict search response' }],
  [{ ...hits(), total: 2.5 }, { message: 'Invalid Wiki conflict search total' }],
  [{ memories: [{ uri: WIKI }] }, { message: 'Invalid Wiki conflict search hit' }],
])('the summary of %j', async (answer, expected) => {
  expect(
    await summarizeWikiConflicts(scriptedClient(() => answer).client, WIKI).catch((error) => error),
  ).toMatchObject(expected);
});
