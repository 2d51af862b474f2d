/*
 * Fills the command console with prepared records, so that its result layouts, pending states and
 * empty view can be seen without running a command. Small builders create the records, and Example
 * puts them in a box of a given width with live state for the input. The records are plain props:
 * typing changes the input but adds nothing to the list.
 */
import { CommandConsole } from '@workspace-ui/components/command-console/command-console';
import type {
  CommandContent,
  ConsoleCommandRecord,
} from '@workspace-ui/components/command-console/command-record';
import {
  buildCommandHelp,
  buildCommandList,
  commandGroupList,
  defaultQuickCommands,
} from '@workspace-ui/modules/console/catalogue/command-list';
import { useState } from 'react';
import { type Family, say } from '../family';

/**
 * Shared by the Markdown text, the tree, the search result and two of the running commands.
 */
const URI = 'halvet://resources/payments-api/src/backoff.ts';
/**
 * Mixes a link, inline code, a bare address, struck-out text, raw HTML, a table and a code block
 * in one text. The backticks are escaped because the whole is a template literal.
 */
const MARKDOWN = `## Retry policy\n\nSee [the source](${URI}), \`${URI}\` or https://example.com/retries. ~~Never~~ <b>raw</b>\n\n| Try | Wait |\n| - | -: |\n| 1 | 400 ms |\n\n\`\`\`\n{"firstMs":400}\n\`\`\``;

/**
 * The command doubles as the id, so a list must not contain the same command twice. The time is
 * 150,000 ms, or two and a half minutes, before the call. A caller can spread the result and set
 * other fields after it, as the cancelled record does to replace 'success'.
 */
const done = (command: string, content: CommandContent): ConsoleCommandRecord => ({
  id: command,
  command,
  status: 'success',
  createdAtMs: Date.now() - 150_000,
  content,
});

/** The results that only a host's commands or a slow server produce. */
const sampleRecords = (): ConsoleCommandRecord[] => [
  done('report retries', { variant: 'text', format: 'markdown', text: MARKDOWN }),
  done('kx ls halvet://resources/payments-api/src', {
    variant: 'resource-tree',
    items: [
      {
        id: '1',
        title: 'backoff.ts',
        uri: URI,
        detailRows: [{ label: say('大小', 'Size'), value: '1.1 KB' }],
      },
    ],
  }),
  done('kx find retry', {
    variant: 'search-list',
    items: [
      {
        id: '1',
        title: 'backoff.ts',
        uri: URI,
        scoreLabel: '0.910',
        scoreDetails: 'dense 0.88 · sparse 0.94',
        tags: ['team=payments'],
      },
    ],
  }),
  { id: 'pending', command: 'kx stat halvet://resources', status: 'pending' },
  {
    ...done('kx add-resource https://example.com/a.md', {
      variant: 'write-result',
      lines: ['Task id: t-17'],
    }),
    status: 'cancelled',
    tasks: [{ key: 't-17', id: 't-17', status: 'cancelled', origins: ['command'] }],
  },
  { id: 'failed', command: 'kx health', status: 'error' },
];

function Example({ records, width }: { records: ConsoleCommandRecord[]; width: number }) {
  // One setter serves typing and opening a URI, so clicking a resource replaces the input's text
  // with its URI, which makes the click visible.
  const [value, setValue] = useState('');
  return (
    <div className="gallery-box" style={{ display: 'flex', width, height: 760, padding: 0 }}>
      <CommandConsole
        records={records}
        value={value}
        commands={buildCommandList()}
        commandGroups={commandGroupList()}
        quickCommands={defaultQuickCommands()}
        onValueChange={setValue}
        onOpenUri={setValue}
      />
    </div>
  );
}

/**
 * Builds the records separately for a narrow and a wide console, so the two share no objects.
 */
function Results() {
  return (
    <>
      <Example width={300} records={sampleRecords()} />
      <Example width={760} records={sampleRecords()} />
    </>
  );
}

function EmptyAndHelp() {
  return (
    <>
      <Example width={300} records={[]} />
      <Example width={396} records={[done('kx help', buildCommandHelp())]} />
    </>
  );
}

/** One running command for each shape of placeholder. */
function Running() {
  // Each line becomes both id and command of a pending record, so the lines must differ. The two
  // that use URI stay distinct through 'read' and 'rm'.
  const lines = ['kx find retry', 'kx ls', 'kx status', `kx read ${URI}`, `kx rm ${URI}`, 'report retries'];
  return (
    <Example width={396} records={lines.map((command) => ({ id: command, command, status: 'pending' }))} />
  );
}

export default {
  title: 'Command console',
  examples: { Results, Running, 'Empty, and help': EmptyAndHelp },
} satisfies Family;
