/*
 * Runs the compile configuration form and its target picker against a data source held in memory.
 * ExampleSource creates the source and a query client and provides both through context, where the
 * form and hooks below it find them. Reads and updates go through closures over a file list, a
 * configuration and a read counter, so changes last as long as the mounted example and do not
 * reach the other one. The directory tree is not stored but derived from the file paths on each
 * listing.
 */
import { CompileConfigurationSection } from '@renderer/pages/workspace/scheduled-tasks/configuration/compile-configuration-section';
import { useCompileDirectoryBrowser } from '@renderer/pages/workspace/scheduled-tasks/configuration/directories/use-compile-directory-browser';
import { CompilePicker } from '@renderer/pages/workspace/scheduled-tasks/configuration/picker/compile-picker';
import { pathPrefixes } from '@renderer/pages/workspace/scheduled-tasks/configuration/selection/path-prefixes';
import { useCompileSelectionCheck } from '@renderer/pages/workspace/scheduled-tasks/configuration/selection/use-compile-selection-check';
import { CompilationSourceContext } from '@renderer/pages/workspace/scheduled-tasks/frame/compilation-source-context';
import type { CompilationSource } from '@renderer/pages/workspace/scheduled-tasks/model/compile-data-source';
import { uriBaseName } from '@shared/slash-paths';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompileConfigRecord, CompilePickerNode } from '@workspace-ui/server/compile-records';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { type Family, say } from '../family';

const SCOPE = { userId: '林@ferry' };

/**
 * Only files are listed; directories exist because a path runs through them. An empty directory
 * therefore cannot be expressed here.
 */
const FILES = [
  `user/${SCOPE.userId}/notes/piers.md`,
  `user/${SCOPE.userId}/memories/tides.md`,
  'agent/skills/llm-wiki/SKILL.md',
  'resources/handbook/boats/safety.md',
  'resources/handbook/refunds.md',
];

/**
 * The starting configuration, which createSource replaces but does not mutate. Its sources, skill
 * and team standards point at directories that FILES implies, so the form can find them in the
 * tree. The schedule is weekly, on weekday 5 at 18:30.
 */
const CONFIG: CompileConfigRecord = {
  compileName: 'team_compile',
  sources: ['halvet://resources/handbook'],
  toUri: 'halvet://resources/team-experience',
  skillUri: 'halvet://agent/skills/llm-wiki',
  teamStandards: ['halvet://resources/handbook/boats'],
  instruction: null,
  modelName: null,
  autoUpdate: true,
  schedule: { frequency: 'weekly', weekday: 5, hour: 18, minute: 30 },
  firstTaskCreatedAtSeconds: null,
  lastRunAtSeconds: null,
  lastTriggeredSlot: null,
  nextTriggeredSlot: null,
};

/**
 * The lines start at the left margin because indentation inside a template literal would become
 * part of the policy text.
 */
const policyAllowing = (path: string) => `---
type: global-access-policy
schema_version: 1
default: deny
rules: [{ effect: allow, path: ${path}, recursive: true }]
---`;

function entry(uri: string): CompilePickerNode {
  return {
    canonicalPath: uri,
    path: uri,
    name: uriBaseName(uri),
    kind: uri.endsWith('.md') ? 'file' : 'directory',
  };
}

const isWritable = (uri: string) => uri.startsWith('halvet://resources/');

/** A data source in memory. Unlike the desktop's, it stores team standards and uploads skills. */
function createSource(): CompilationSource {
  // A copy, because uploadSkill appends to it and FILES is shared by each source created.
  const files = [...FILES];
  let config = CONFIG;
  let policyReads = 0;
  return {
    readConfig: async () => ({ config, runs: [] }),
    // Matches readConfig, which reports an empty list of runs, so there is no run to ask for.
    readRun: () => Promise.reject(new Error('The example has no runs')),
    // Omitted optional fields are reset, not kept: leaving out teamStandards empties the list, and
    // leaving out schedule or instruction stores null. Fields it does not take, such as toUri and
    // compileName, carry over from the previous configuration. The lists are copied so that later
    // changes to the caller's arrays do not reach the stored ones.
    async update({ sources, teamStandards = [], skillUri, instruction = null, autoUpdate, schedule = null }) {
      const lists = { sources: [...sources], teamStandards: [...teamStandards] };
      config = { ...config, ...lists, skillUri, instruction, autoUpdate, schedule };
      return config;
    },
    async listDirectory(parent) {
      // Each file contributes its whole chain of prefixes, so the two handbook files both yield
      // the handbook directory. The Set removes such repeats before the listing is filtered.
      const uris = [...new Set(files.flatMap(pathPrefixes))];
      // Keeps direct children only; deeper paths appear when their own parent is listed. Nothing
      // is paged, so count and total are equal.
      const items = uris.filter((uri) => parentHalvetUri(uri) === parent).map(entry);
      return { items, count: items.length, total: items.length };
    },
    async fileInfo(uri) {
      const info = { uri, isDirectory: entry(uri).kind === 'directory', isRead: true };
      // Ordinary files return here, before the counter is touched, so only policy reads alternate.
      if (!uri.endsWith('/GLOBAL_POLICY.md')) return { ...info, canWrite: isWritable(uri) };
      // Each read finds the policy changed, as if the member had edited it through the link.
      policyReads += 1;
      // The counter has already been raised, so the first read gives 1 and allows 'notes', the
      // second gives 2 and allows 'memories', and so on in turn.
      return { ...info, content: policyAllowing(policyReads % 2 ? 'notes' : 'memories') };
    },
    // The uploaded content is ignored. The new path joins the list, so the next listing shows the
    // skill and its directory. A second upload to the same directory yields the same path, which
    // the Set in listDirectory reduces to one entry.
    async uploadSkill(_files, directory) {
      const uri = `${directory}/uploaded/SKILL.md`;
      files.push(uri);
      return entry(uri);
    },
  };
}

function ExampleSource({ children }: { children: ReactNode }) {
  // The initializer function runs once per mount, giving each example its own cache. A client
  // created directly in the body would be replaced on each render and lose its cached queries.
  const [queries] = useState(() => new QueryClient());
  // Kept in state for the same reason: a new source would forget uploads and saved settings, and a
  // new context object would re-render the consumers.
  const [context] = useState(() => ({ source: createSource(), scopeKey: [] }));
  return (
    <QueryClientProvider client={queries}>
      <CompilationSourceContext value={context}>
        <div style={{ width: 560 }}>{children}</div>
      </CompilationSourceContext>
    </QueryClientProvider>
  );
}

function TargetChooser() {
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [target, setTarget] = useState([entry('halvet://resources/handbook')]);
  // The tentative choice inside the open picker, while target holds the confirmed one that the
  // button shows. Keeping them apart lets cancelling discard the first.
  const [selection, setSelection] = useState(target);
  const [requestedParent, setRequestedParent] = useState('');
  // Tied to isOpen, so the browser is enabled only while the picker is shown.
  const tree = useCompileDirectoryBrowser({ scope: SCOPE, enabled: isOpen, query });
  const validateSelection = useCompileSelectionCheck(SCOPE, '');
  const selectedPath = selection[0]?.path ?? '';

  // Both ways out end here. Confirming passes the new choice; cancelling passes the current
  // target, which resets the tentative selection to it. The query is cleared too, so the picker
  // reopens unfiltered.
  function close(chosen: CompilePickerNode[]): void {
    setTarget(chosen);
    setSelection(chosen);
    setQuery('');
    setOpen(false);
  }

  // Creating a directory is only recorded and shown as text; no entry is added to the tree. The
  // permission follows the selected path, so it changes as the user moves through the picker.
  return (
    <>
      <Button onClick={() => setOpen(true)}>{target[0]?.path}</Button>
      {requestedParent && <p>{say('请求新建子目录：', 'New directory requested in: ') + requestedParent}</p>}
      {isOpen && (
        <CompilePicker
          mode="target"
          value={target}
          tree={tree}
          query={query}
          canCreateDirectory={isWritable(selectedPath)}
          validateSelection={validateSelection}
          onQueryChange={setQuery}
          onSelectionChange={setSelection}
          onCreateDirectory={() => setRequestedParent(selectedPath)}
          onConfirm={close}
          onCancel={() => close(target)}
        />
      )}
    </>
  );
}

export default {
  title: 'Compile configuration',
  examples: {
    'With team standards and skill upload': () => (
      <ExampleSource>
        <CompileConfigurationSection
          scope={SCOPE}
          compileName={CONFIG.compileName}
          isWritable
          getResourceHref={() => 'about:blank'}
        />
      </ExampleSource>
    ),
    'Target picker': () => (
      <ExampleSource>
        <TargetChooser />
      </ExampleSource>
    ),
  },
} satisfies Family;
