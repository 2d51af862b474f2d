/*
 * Shows a preview panel with five tabs: four files and one directory. The text of the first file
 * lives in the panel's state, and saving an edit puts the draft there, so the next render rebuilds
 * that tab, its copy action and its editing capability from the new text. The other contents are
 * constants and stay as they are.
 */
import { FilePreview } from '@workspace-ui/components/file-preview/file-preview';
import type { FileEditingCapability } from '@workspace-ui/components/file-preview/model/file-editing-capability';
import type { FilePreviewTab, PreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import { CopyIcon, DownloadIcon } from '@workspace-ui/icons/interface-icons';
import { useState } from 'react';
import { type Family, say } from '../family';

const FOLDER = 'halvet://resources/payments-api/design-notes/2025';

const REFUNDS = `---
tags: [refunds, fares]
---

# 退款规则

Refunds are paid within three days.

开航前 2 小时可全额退款。
`;

/**
 * Without an indent argument, the whole value becomes a single line, however deep it is nested.
 */
const LIMITS = JSON.stringify({
  gateway: { retries: 4, budgetMs: 30_000, routes: [{ path: '/callbacks', burst: { perSecond: [20, 40] } }] },
  note: 'A value that is longer than the panel is wide wraps under its own key. '.repeat(3),
  sandbox: null,
});

/**
 * One JSON string per message. The panel joins them with line breaks, which makes one record per
 * line.
 */
const MESSAGES = [
  { role: 'user', content: '回调为什么重试了四次？', created_at: '2025-06-12T06:32:00Z' },
  {
    role: 'tool',
    parts: [{ type: 'tool', tool_name: 'find', tool_status: 'completed', tool_output: { hits: 3 } }],
  },
  { role: 'assistant', content: '网关在 30 s 内按退避间隔重试，第四次才成功。' },
].map((message) => JSON.stringify(message));

/**
 * The file name is the tab's key as well as the identity of the copy feedback, so it must be
 * unique among the tabs.
 */
function file(fileName: string, content: string, folder = FOLDER): FilePreviewTab {
  const download = { key: 'download', label: say('下载', 'Download'), icon: <DownloadIcon />, onClick() {} };
  const copy = {
    key: 'copy',
    label: say('复制内容', 'Copy content'),
    icon: <CopyIcon />,
    copyFeedback: { successLabel: say('已复制', 'Copied'), identity: fileName },
    // Returning the clipboard's promise lets a refused write reach the caller as a rejection.
    onClick: () => navigator.clipboard.writeText(content),
  };
  const source = { path: `${folder}/${fileName}`, fileName, content };
  return {
    kind: 'file',
    key: fileName,
    source,
    actions: [copy, [download]],
    operations: { openParent() {} },
  };
}

function summaryLevel(key: string, content: string) {
  return {
    key,
    label: key.toUpperCase(),
    source: { path: FOLDER, fileName: '2025.md', fileType: 'markdown', content },
  };
}

function Panel() {
  const [refunds, setRefunds] = useState(REFUNDS);
  // The annotation is tied to the document by its words, which occur once in the initial text. The
  // suffix travels beside the content and isn't part of it.
  const editing: FileEditingCapability = {
    loadDocument: async () => ({
      content: refunds,
      annotations: [
        { matchText: 'within three days', description: 'The bank contract says five working days.' },
      ],
      readOnlySuffix: '<!-- compiled from 2 sources -->',
    }),
    // The `void` drops the setter's result, so the promise resolves to nothing. The stored draft
    // is what a later `loadDocument` returns.
    save: async (draft) => void setRefunds(draft),
    promptForVersionNote: true,
  };
  // Only the first tab gets `editing`. The directory's second level takes the constant text, so it
  // doesn't follow saved edits.
  const tabs: PreviewTab[] = [
    { ...file('refunds.md', refunds), editing },
    file('limits.json', LIMITS),
    file('messages.jsonl', MESSAGES.join('\n'), 'halvet://~/sessions/s1'),
    file('empty.txt', ''),
    {
      kind: 'directory',
      key: FOLDER,
      title: '2025',
      badge: { count: 120, label: say('未解决的冲突', 'Open conflicts') },
      levels: [summaryLevel('l0', 'Notes on refunds.'), summaryLevel('l1', REFUNDS)],
    },
  ];
  return (
    <div style={{ width: '100%', height: 480 }}>
      <FilePreview tabs={tabs} />
    </div>
  );
}

export default { title: 'File preview panel', examples: { Panel } } satisfies Family;
