/*
 * Shows chat bubbles above an activity timeline, plus a simpler timeline, as two examples of one
 * gallery family. The bubbles component keeps the shown text, an editing flag and a reading flag
 * in its own state, and the tools under the bubbles change them through callbacks. The timelines
 * take fixed data, so nothing here contacts a server. The expanded entries of the first timeline
 * are chosen by id, which ties the example list at the bottom to the activity data at the top.
 */
import type { ActivityItem } from '@agent-ui/chat/activity-timeline/activity-item';
import { ActivityTimeline } from '@agent-ui/chat/activity-timeline/activity-timeline';
import { Bubble } from '@agent-ui/chat/bubble/bubble';
import { ErrorCard } from '@agent-ui/chat/bubble/error-card';
import { useState } from 'react';
import { type Family, say } from '../family';

const COLUMN = { display: 'grid', gap: 12, width: 480 };

/**
 * The entries differ in type and status so that one list shows many looks side by side. Ids must
 * stay unique, and some are repeated in defaultExpandedItemIds below: renaming 'edit', 'test',
 * 'read' or 'web' here without changing them there leaves that id matching no entry.
 */
const ACTIVITIES: ActivityItem[] = [
  { id: 'think', type: 'reasoning', status: 'success', summary: ['先看 `package.json`，再运行测试。'] },
  { id: 'install', type: 'command', status: 'success', command: 'npm ci', actions: [], durationMs: 8400 },
  { id: 'lint', type: 'command', status: 'declined', command: 'npm run lint', actions: [] },
  {
    id: 'edit',
    type: 'fileChange',
    status: 'running',
    changes: [{ path: 'src/recall.ts', kind: 'edit', additions: 12, deletions: 3 }],
  },
  {
    id: 'test',
    type: 'command',
    status: 'failed',
    command: 'npm test',
    actions: [],
    output: '1 failed | 63 passed',
  },
  {
    id: 'read',
    type: 'command',
    status: 'pendingApproval',
    command: 'cat /etc/hosts',
    cwd: '/work',
    actions: [{ type: 'read', path: '/etc/hosts' }],
    approval: {},
  },
  {
    id: 'find',
    type: 'mcpToolCall',
    status: 'success',
    server: 'memory',
    tool: 'find',
    arguments: { query: '发布计划' },
    resultPreview: '3 results',
  },
  {
    id: 'web',
    type: 'webSearch',
    status: 'success',
    query: 'scroll anchoring',
    results: [{ title: 'Scroll anchoring', url: 'https://example.com/a', snippet: 'Keeps the text still.' }],
  },
  { id: 'own', type: 'deploy', status: 'queued', events: [{ type: 'retry', label: 'Retry' }] },
];

function Bubbles() {
  // useState keeps only the value from the first render, so a later change of language does not
  // replace the text, and an edit by the user survives re-rendering.
  const [text, setText] = useState(say('上周的发布计划是什么？', "What was last week's release plan?"));
  const [editing, setEditing] = useState(false);
  const [reading, setReading] = useState(false);
  // Confirming stores the new text and then leaves edit mode. Cancelling, further down, only
  // clears the flag, so the bubble falls back to the text it had before.
  const confirm = (edited: string) => {
    setText(edited);
    setEditing(false);
  };
  // A custom tool is an object with its own click handler, and it sits beside the built-in 'copy'
  // in the same items list. Clicking it turns on the editable flag of the first bubble.
  const edit = {
    key: 'edit',
    label: say('编辑', 'Edit'),
    icon: say('编辑', 'Edit'),
    onClick: () => setEditing(true),
  };
  // State crosses between bubbles here: a choice in the third bubble's "more" menu goes to setText
  // and so appears as the text of the first one. The trim on the repeated log removes the newline
  // after the twelfth line.
  return (
    <div style={COLUMN}>
      <Bubble
        placement="end"
        content={text}
        editable={editing}
        footer={<Bubble.Tools items={['copy', edit]} copyText={text} />}
        onEditConfirm={confirm}
        onEditCancel={() => setEditing(false)}
      />
      <Bubble
        placement="end"
        hasQuote
        quoteLabel="halvet://resources/plan.md"
        maxHeight="120px"
        content={'A long line of a pasted log.\n'.repeat(12).trim()}
      />
      <Bubble
        variant="text"
        content={say('周四冻结，周五发布。', 'Freeze on Thursday, release on Friday.')}
        footer={
          <Bubble.Tools
            copyText="…"
            time="14:35"
            reading={reading}
            onReadAloud={() => setReading(!reading)}
            onMoreSelect={setText}
          />
        }
      />
      <Bubble loading />
      <ErrorCard
        content={say('模型服务暂时不可用', 'The model service is unavailable')}
        requestId="7f3a9c21"
      />
    </div>
  );
}

/**
 * The id 'command-run-group-install-lint' names a group rather than an entry of the data. It joins
 * the ids of the two neighbouring commands, 'install' and 'lint', so it has to follow if either is
 * renamed or moved.
 */
export default {
  title: 'Bubbles and activities',
  examples: {
    'Bubbles and a timeline': () => (
      <>
        <Bubbles />
        <ActivityTimeline
          style={{ width: 480, marginLeft: 48 }}
          items={ACTIVITIES}
          density="compact"
          defaultExpandedItemIds={['command-run-group-install-lint', 'edit', 'test', 'read', 'web']}
        />
      </>
    ),
    'Simple timeline': () => (
      <ActivityTimeline.SimpleTimeline
        items={[
          { id: 'a', status: 'success', title: 'Parse', content: '12 files' },
          { id: 'b', status: 'running', title: 'Summarise' },
          { id: 'c', status: 'later', title: 'Index' },
        ]}
      />
    ),
  },
} satisfies Family;
