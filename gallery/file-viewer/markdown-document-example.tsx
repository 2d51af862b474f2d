/*
 * Shows a Markdown document with a switch between preview and source. The view hands pictures and
 * links back through callbacks: the loader turns a picture's destination into a blob, and an
 * opened URI goes into state.
 */
import './viewer-example.css';
import { MarkdownDocumentView } from '@agent-ui/file-viewer/viewers/context-markdown/markdown-document-view';
import { Segmented } from 'antd';
import { useState } from 'react';
import { say } from '../family';

/**
 * The entries are joined by blank lines, so that each is a Markdown block of its own. The front
 * matter has to stay first, since it counts as such just at the very start of a document. The 20
 * repeated paragraphs put distance between the anchor link and the heading it points to.
 */
const DOCUMENT = [
  '---\ntitle: Refunds\n---',
  '# Refunds',
  '<!-- compiled from two sources -->',
  'See the [fares](../fares.md), the [timetable](halvet://resources/timetable.md) and [退款API](#退款api).',
  '![Pier 1](pictures/pier.svg)',
  '```mermaid\ngraph LR\n  Ticket --> Refund\n```',
  ...Array<string>(20).fill('Refunds are paid within three days.'),
  '## 退款API',
  '开航前 2 小时可全额退款。',
].join('\n\n');

const PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="256"><rect width="400" height="256" fill="#155e75"/><path d="M0 190h400v66H0z" fill="#0e7490"/><circle cx="310" cy="70" r="28" fill="#fde68a"/></svg>';

/**
 * Compares the destination as it is written in the document, not as resolved against
 * `markdownPath`. Another destination gives undefined.
 */
const loadImageBlob = async (destination: string) =>
  destination === 'pictures/pier.svg' ? new Blob([PICTURE], { type: 'image/svg+xml' }) : undefined;

/** A document whose links and picture lead to other resources. The last opened URI is printed below it. */
export function MarkdownDocumentExample() {
  // The union type ties the switch's options to the two modes, so a mistyped option value fails
  // type checking.
  const [viewMode, setViewMode] = useState<'preview' | 'source'>('preview');
  const [opened, setOpened] = useState('');
  return (
    <div className="viewer-example">
      <div className="viewer-example__files">
        <Segmented<typeof viewMode>
          size="small"
          value={viewMode}
          options={[
            { value: 'preview', label: say('预览', 'Preview') },
            { value: 'source', label: say('源码', 'Source') },
          ]}
          onChange={setViewMode}
        />
      </div>
      <div className="viewer-example__frame">
        <MarkdownDocumentView
          content={DOCUMENT}
          viewMode={viewMode}
          markdownPath="halvet://resources/wiki/refunds.md"
          loadImageBlob={loadImageBlob}
          onOpenHalvetUri={setOpened}
        />
      </div>
      <output className="viewer-example__selection">{opened}</output>
    </div>
  );
}
