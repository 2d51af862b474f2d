import { uriBaseName } from '@shared/slash-paths';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type {
  CompileConfigRecord,
  CompileConfigUpdateInput,
  CompilePickerNode,
} from '@workspace-ui/server/compile-records';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';
import { vi } from 'vitest';
import { CompilationSourceContext } from '../../frame/compilation-source-context';
import type { CompilationSource } from '../../model/compile-data-source';
import { compileConfig } from '../../testing/compile-fixtures';
import { pathPrefixes } from '../selection/path-prefixes';

export const SCOPE = { userId: 'u@1' };

const TREE = [
  'user/u@1/notes',
  'agent/skills/llm-wiki/SKILL.md',
  'agent/skills/report/SKILL.md',
  'resources/handbook/boats',
  'resources/handbook/rules.md',
  'resources/wiki',
  'system/compile',
];

export function entry(uri: string): CompilePickerNode {
  return {
    canonicalPath: uri,
    path: uri,
    name: uriBaseName(uri),
    kind: uri.endsWith('.md') ? 'file' : 'directory',
  };
}

/** A data source over a small tree and one stored configuration, and a wrapper that provides it. */
export function fakeCompilation(
  fields: Partial<CompileConfigRecord> = {},
  overrides: Partial<CompilationSource> = {},
) {
  const server = { config: compileConfig(fields) };
  const uris = [...new Set(TREE.flatMap(pathPrefixes))];
  const update = vi.fn(async (input: CompileConfigUpdateInput) => {
    server.config = { ...server.config, schedule: null, ...input } as CompileConfigRecord;
    return server.config;
  });
  const readConfiguration = vi.fn(async () => server.config);
  const source: CompilationSource = {
    readConfig: vi.fn(),
    readRun: vi.fn(),
    readConfiguration,
    update,
    async listDirectory(uri) {
      const items = uris.filter((each) => parentHalvetUri(each) === uri).map(entry);
      return { items, count: items.length, total: items.length, isSynthetic: uri === 'halvet://user' };
    },
    fileInfo: async (uri) => ({
      uri,
      isDirectory: entry(uri).kind === 'directory',
      isRead: true,
      canWrite: true,
    }),
    ...overrides,
  };
  const queries = new QueryClient();
  const context = { source, scopeKey: [] };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queries}>
      <CompilationSourceContext value={context}>
        <ConfigProvider button={{ autoInsertSpace: false }}>{children}</ConfigProvider>
      </CompilationSourceContext>
    </QueryClientProvider>
  );
  return { server, update, readConfiguration, queries, wrapper };
}
