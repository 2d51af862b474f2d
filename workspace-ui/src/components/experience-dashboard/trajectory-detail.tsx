/*
 * Shows one trajectory in a dialog, with its document on the left-hand side of the markup order
 * and its messages after it. The two halves load independently, so each has its own state and
 * placeholder, and one can be read while the other is loading or has failed. Document previews and
 * message contents go through one Markdown component that leaves out images and raw HTML. The only
 * state kept here is whether the document is shown as a preview or as source text.
 */
import './trajectory-detail.css';
import { AgenticMarkdown } from '@agent-ui/chat/markdown/agentic-markdown';
import { type MarkdownTreePlugin, TreePluginPriority } from '@agent-ui/chat/markdown/pipeline/plugin-types';
import { replaceNodes } from '@agent-ui/chat/markdown/pipeline/tree/walk-tree';
import type { LoadState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { ConnectAgentIcon, UserIcon } from '@workspace-ui/icons/interface-icons';
import type { TrajectoryMessage, TrajectoryMessages } from '@workspace-ui/server/experience-records';
import { type RefObject, useId, useState } from 'react';
import type { ExperienceDashboardLabels } from './experience-dashboard-labels';
import { formatExperienceTime } from './experience-format';
import { CopyContentButton, SectionState, TrajectoryUri } from './experience-section';

export interface TrajectoryDetailProps {
  uri: string;
  text: ExperienceDashboardLabels;
  /**
   * Load state and data share one object. Text that is present is shown even if the state says
   * loading or error; the state matters only while `data` is missing or empty.
   */
  document: LoadState & { data?: string };
  messages: LoadState & { data?: TrajectoryMessages };
  triggerRef: RefObject<HTMLElement | null>;
  onOpenUri?(uri: string): void;
  onClose(): void;
}

// The texts come from agents, and must not make the page load anything.
const NO_IMAGES = { Image: () => null };
/**
 * Runs before the other tree plugins, so that they don't get to work on HTML nodes that are about
 * to go.
 */
const SKIP_HTML: MarkdownTreePlugin = {
  name: 'skip_html',
  config: { priority: TreePluginPriority.BeforeAll },
  // An empty list takes the node out of the tree, and undefined leaves it as it is.
  modifier: (tree) => replaceNodes(tree, (node) => (node.type === 'html' ? [] : undefined)),
};
/**
 * Defined once at module level, so the Markdown component gets the same function on each render.
 * The default plugins are kept after the added one.
 */
const withoutHtml = (defaults: MarkdownTreePlugin[]) => [SKIP_HTML, ...defaults];

/** A trajectory's document beside the messages that it was derived from. */
export default function TrajectoryDetail(props: TrajectoryDetailProps) {
  const { uri, text, document, messages, triggerRef, onOpenUri, onClose } = props;
  const tabsId = useId();
  const [mode, setMode] = useState('preview');
  const modes = [
    { key: 'preview', label: text.trajectoryDetailPreview },
    { key: 'markdown', label: 'Markdown' },
  ];
  // Closes first, so that the dialog isn't left standing over whatever the caller opens. The URI
  // row gets this handler only if there is an `onOpenUri`; otherwise its open button is disabled.
  const closeAndOpen = () => {
    onClose();
    onOpenUri?.(uri);
  };
  // The copy button takes the Markdown source in both modes, not the rendered preview. The
  // messages' placeholder depends on the number of items, so an archive URI can appear above it
  // when the list is empty.
  return (
    <Dialog
      open
      showTitle
      title={text.trajectoryDetails}
      className="kx-experience-trajectory-detail"
      triggerRef={triggerRef}
      onClose={onClose}
    >
      <TrajectoryUri uri={uri} text={text} onOpen={onOpenUri && closeAndOpen} isHeading />
      <div className="kx-experience-trajectory-detail__columns">
        <section aria-label={text.trajectoryDetailBody}>
          <header className="kx-experience-dashboard__header">
            <h3>{text.trajectoryDetailBody}</h3>
            <TabStrip
              id={tabsId}
              label={text.trajectoryDetailBody}
              items={modes}
              activeKey={mode}
              onChange={setMode}
            />
            <CopyContentButton value={document.data} text={text} />
          </header>
          {!document.data && (
            <SectionState
              state={document}
              text={text}
              empty={text.trajectoryDetailEmptyBody}
              skeletonRows={4}
            />
          )}
          {document.data &&
            (mode === 'preview' ? <AgentText markdown={document.data} /> : <pre>{document.data}</pre>)}
        </section>
        <section aria-label={text.trajectoryDetailMessages}>
          <header className="kx-experience-dashboard__header">
            <h3>{text.trajectoryDetailMessages}</h3>
          </header>
          {messages.data?.archiveUri && <code>{messages.data.archiveUri}</code>}
          {!messages.data?.items.length && (
            <SectionState
              state={messages}
              text={text}
              empty={text.trajectoryDetailEmptyMessages}
              skeletonRows={6}
            />
          )}
          {messages.data?.items.map((message, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: messages have no ids, and the list never changes
            <Message key={position} message={message} text={text} />
          ))}
        </section>
      </div>
    </Dialog>
  );
}

function Message({ message, text }: { message: TrajectoryMessage; text: ExperienceDashboardLabels }) {
  // Roles are compared without outer spaces and case, so " Assistant " finds the entry for
  // 'assistant'.
  const role = message.role.trim().toLowerCase();
  // Different names for the same kind of speaker share a label. A blank role is labelled as
  // unknown, while one that isn't listed, such as 'system', is shown just as the message has it.
  const names = new Map([
    ['user', text.trajectoryDetailUser],
    ['assistant', text.trajectoryDetailAgent],
    ['agent', text.trajectoryDetailAgent],
    ['tool', text.trajectoryDetailTool],
    ['function', text.trajectoryDetailTool],
    ['', text.unknown],
  ]);
  const Icon = role === 'user' ? UserIcon : ConnectAgentIcon;
  // A tool's input is compared with undefined because null, 0 and false are valid inputs and
  // should be shown. An empty output is left out. Both appear as preformatted text and aren't read
  // as Markdown.
  return (
    <article className="kx-experience-trajectory-detail__message">
      <div className="kx-experience-dashboard__name">
        <Icon width={14} height={14} />
        <strong>{names.get(role) ?? message.role}</strong>
        {message.createdAt && <time>{formatExperienceTime(message.createdAt)}</time>}
      </div>
      <AgentText markdown={message.content} />
      {message.tools?.map(({ id, name, status, input, output }) => (
        <details key={id}>
          <summary>{`${name} · ${status}`}</summary>
          {input !== undefined && <pre>{JSON.stringify(input, null, 2)}</pre>}
          {output && <pre>{output}</pre>}
        </details>
      ))}
    </article>
  );
}

/**
 * Text from agents that is to be rendered as Markdown has to go through here. Using
 * AgenticMarkdown directly would bypass the rules on images and HTML.
 */
function AgentText({ markdown }: { markdown: string }) {
  return <AgenticMarkdown markdown={markdown} slots={NO_IMAGES} astPlugins={withoutHtml} />;
}
