/*
 * Maps a record's status and content to the view that displays it. Waiting and empty records are
 * settled first, so the switch on the variant can rely on content being there. Titles and text
 * pass through the echo helpers with the matched command before they are shown. Plain text takes
 * one more step, in which its format and shape decide between Markdown, a code block and
 * preformatted text.
 */
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import type { CommandListEntry } from '../command-list-entry';
import type { ConsoleCommandRecord, TextContent } from '../command-record';
import { useCommandLabels } from '../command-view-context';
import { LinkedText } from '../links/linked-text';
import { CodeOutputBlock } from './code-output-block';
import { CommandHelpView } from './command-help-view';
import { ResourcePreviewView, StatusView, WriteResultView } from './detail-views';
import { OutputText } from './output-text';
import { isJsonText, prettyJson } from './pretty-json';
import { ResourceTreeView } from './resource-tree-view';
import { ResultSkeleton } from './result-skeleton';
import { SearchListView } from './search-list-view';
import { stripEchoedHeading, stripEchoedTitle } from './strip-echo';

/**
 * Loads the Markdown view on demand, and passes the named export on as `default` for the lazy
 * component.
 */
const loadMarkdownOutput = async () => ({ default: (await import('./markdown-output')).MarkdownOutput });

/** Chooses the view for a record's content. */
export function CommandResultContent({
  record: { status, content, tasks },
  command,
}: {
  record: ConsoleCommandRecord;
  command?: CommandListEntry;
}) {
  const labels = useCommandLabels();
  // A pending record shows its content early only if it has tasks as well. Content with an empty
  // task list, or tasks without content, still gives the skeleton.
  if (status === 'pending' && !(content && tasks?.length)) return <ResultSkeleton kind={command?.skeleton} />;
  if (!content) {
    return (
      <div className="kx-command-console__muted">{status === 'error' ? labels.error : labels.noResult}</div>
    );
  }
  // Not every variant has a title, hence the `in` check before it is read.
  const title = 'title' in content ? stripEchoedTitle(content.title, command) : undefined;
  switch (content.variant) {
    case 'search-list':
      return <SearchListView content={content} compact={command?.name === 'task list'} />;
    case 'resource-preview':
      return <ResourcePreviewView content={content} title={title} />;
    case 'resource-tree':
      return <ResourceTreeView items={content.items} title={title} />;
    case 'status':
      return <StatusView rows={content.rows} title={title} />;
    case 'write-result':
      return <WriteResultView lines={content.lines} title={title} />;
    case 'command-help':
      return <CommandHelpView sections={content.sections} />;
    // Formatting happens before the text is handed on, so the copy button of a code block copies
    // the formatted version.
    default:
      return (
        <div className="kx-command-console__text">
          <TextOutput
            text={stripEchoedHeading(prettyJson(content.text), command)}
            format={content.format}
            failed={status === 'error'}
          />
        </div>
      );
  }
}

/**
 * For a failure with the text `Bad name\nUsage: x`, the message is `Bad name` and the rest starts
 * at index 8, with the line break kept. Without a failure the message is empty and the slice from
 * 0 returns the whole text.
 */
function TextOutput({ text, format, failed }: Omit<TextContent, 'variant'> & { failed: boolean }) {
  // Only the message of a failure is coloured, not the usage line below it.
  const [message = ''] = failed ? text.split('\n', 1) : [];
  const plain = (
    <pre className="kx-command-console__plain">
      {message && (
        <span className="kx-command-console__failure">
          <LinkedText text={message} mode="prose" />
        </span>
      )}
      <OutputText text={text.slice(message.length)} mode="prose" />
    </pre>
  );
  // The format is checked before the JSON test, so text marked as Markdown never becomes a code
  // block. The plain version is its fallback.
  if (format === 'markdown')
    return <LazyComponent load={loadMarkdownOutput} contentProps={{ text }} fallback={plain} />;
  return isJsonText(text) ? <CodeOutputBlock text={text} /> : plain;
}
