/*
 * Exercises the markdown renderer with typed, fixed and streamed text. The examples go through
 * `Markdown`, which sets the defaults they share, and some read options from the page's address.
 * Typed text renders as it changes, the typewriter starts anew on each press, and the long text
 * reports its progress in data attributes.
 */
import { AgenticMarkdown } from '@agent-ui/chat/markdown/agentic-markdown';
import { defaultMarkdownCopy } from '@agent-ui/chat/markdown/markdown-copy';
import type { AgenticMarkdownProps } from '@agent-ui/chat/markdown/markdown-props';
import { Button } from '@ui-base/controls/primitives/button';
import { uiLanguage } from '@ui-base/language/ui-language';
import { Tag } from 'antd';
import { useState } from 'react';
import { EVERY_CONSTRUCT, LONG_TEXTS } from '../chat/sample-answers';
import { useStreamedText } from '../chat/use-streamed-text';
import { type Family, say } from '../family';

/**
 * Read once when the module loads, so a changed address takes effect only after a reload.
 */
const query = new URLSearchParams(location.search);

/**
 * The props are spread last and override the defaults. A `style` replaces the default object as a
 * whole, width included.
 */
function Markdown(props: AgenticMarkdownProps) {
  return (
    <AgenticMarkdown
      style={{ width: 640 }}
      translate={uiLanguage() === 'en' ? defaultMarkdownCopy : undefined}
      enhancedCopy
      {...props}
    />
  );
}

/** With `&html` in the address, all HTML tags are enabled. */
function Playground() {
  const [markdown, setMarkdown] = useState('Type **markdown** here.');
  return (
    <>
      <textarea
        aria-label="Markdown"
        rows={8}
        cols={40}
        value={markdown}
        onChange={(event) => setMarkdown(event.target.value)}
      />
      <Markdown markdown={markdown} showCodeLineNumbers parsing={{ enabledHtmlTags: query.has('html') }} />
    </>
  );
}

const CITED =
  'The first ferry leaves at 06:45.[1] Ask for [the timetable](pelk://send?msg=Show+the+timetable).';
/**
 * Must begin with `CITED`, because the position of the citation is looked up in that string and
 * then used in this one.
 */
const WITH_HOST_ELEMENTS = `${CITED}

Status: <data-inline type="status" value='{"late":4}' alt="late"></data-inline>

\`\`\`python
print(next_ferry())
\`\`\`
`;

/** A citation in place of a range, a data element, a link that sends a message, and code behind a bar. */
function HostElements() {
  const [message, setMessage] = useState('');
  // The marker starts at 32 and is three characters long, so the range is 32 to 35, with the end
  // exclusive.
  const citation = CITED.indexOf('[1]');
  // The link's scheme is allowed by name. A message sent from it appears in the output below, and
  // `preventDefault` keeps a clicked link from leaving the page.
  return (
    <div className="gallery-column">
      <Markdown
        markdown={WITH_HOST_ELEMENTS}
        textSlots={[{ range: [citation, citation + 3], render: renderCitation }]}
        renderDataSlot={renderDataTag}
        allowedLinkProtocols={['pelk']}
        codeBarConfig={{ showCodeBar: true, finished: true }}
        linkPolicy={{ callback: true }}
        eventCallbacks={{ onSendMessage: setMessage, onLinkClick: (event) => event.preventDefault() }}
      />
      <output>{message}</output>
    </div>
  );
}

const renderCitation = ({ targetText }: { targetText: string }) => <sup>{targetText}</sup>;
const renderDataTag = ({ value }: { value: unknown }) => <Tag>{JSON.stringify(value)}</Tag>;

function WideTable() {
  // Repeats one cell 16 times and closes the row: `06:45` becomes 16 cells of `| 06:45 ` and a
  // last `|`. Header, delimiter and body thus have equally many columns, which a markdown table
  // needs.
  const row = (cell: string) => `${`| ${cell} `.repeat(16)}|`;
  // The spillover sizes repeat the two widths in the styles and must change with them. The centred
  // text leaves about 120 px on either side for the table.
  return (
    <div style={{ width: 720, border: '1px solid var(--kx-ui-color-border)' }}>
      <Markdown
        style={{ width: 480, margin: '16px auto' }}
        markdown={['The table scrolls beyond the text.', '', ...['Departure', '---', '06:45'].map(row)].join(
          '\n',
        )}
        tableSpillover={{ outerInlineSize: '720px', innerInlineSize: '480px' }}
      />
    </div>
  );
}

function Typewriter() {
  // Serves as the key, so every press mounts a new renderer and the animation starts from the
  // beginning. At 0 nothing is shown yet.
  const [round, setRound] = useState(0);
  return (
    <>
      <Button onClick={() => setRound(round + 1)}>{say('播放', 'Play')}</Button>
      {round > 0 && (
        <Markdown
          key={round}
          markdown={EVERY_CONSTRUCT}
          smooth
          showIndicator
          parsing={{ autoFixSyntax: { autoFixEnding: true } }}
        />
      )}
    </>
  );
}

/** The address chooses the text (`&text=code`), and `&bare` shows its lines without markdown, for comparison. */
function LongText() {
  // The value has to be one of the keys of `LONG_TEXTS`; the cast doesn't check it.
  const kind = (query.get('text') ?? 'answer') as keyof typeof LONG_TEXTS;
  // The entry is a function, which `useState` calls once as its initializer. The text therefore
  // stays the same string over all renders, as the comparisons below require.
  const [text] = useState(LONG_TEXTS[kind]);
  const [started, setStarted] = useState(false);
  const [finished, setFinished] = useState(false);
  // The hook has to run on every render, so for `document` it is merely never started, and the
  // whole text is shown at once instead.
  const streamed = useStreamedText(text, started && kind !== 'document');
  const shown = started && kind === 'document' ? text : streamed;
  const isBare = query.has('bare');
  // The progress counts in tenths, rounded down: 2,500 of 10,000 characters give 2, and 10 appears
  // only with the full text. Markdown counts as finished when `onFinished` arrives while the whole
  // text is shown; a call during a pause in the stream sets it back to false. Bare lines have no
  // such callback, so the text alone decides.
  return (
    <>
      <Button onClick={() => setStarted(true)}>{say('开始', 'Start')}</Button>
      <div
        style={{ height: started ? 640 : 0, overflow: 'auto' }}
        data-progress={Math.floor((shown.length / text.length) * 10)}
        data-finished={shown === text && (isBare || finished)}
      >
        <div ref={kind === 'document' ? undefined : followGrowth}>
          {isBare ? (
            <BareLines text={shown} />
          ) : (
            <Markdown markdown={shown} onFinished={() => setFinished(shown === text)} />
          )}
        </div>
      </div>
    </>
  );
}

/** Keeps the end in view, as the message list does. */
function followGrowth(content: HTMLDivElement): () => void {
  // The parent must be the scrolling element. The content's height is more than it can scroll, and
  // the browser stops at the end.
  const observer = new ResizeObserver(() => content.parentElement?.scrollTo(0, content.offsetHeight));
  observer.observe(content);
  // React runs this as the ref's cleanup. The function lives at module level, so a new render
  // doesn't detach and attach it again.
  return () => observer.disconnect();
}

function BareLines({ text }: { text: string }) {
  return (
    <div style={{ width: 640 }}>
      {text.split('\n').map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever appended
        <div key={index}>{line}</div>
      ))}
    </div>
  );
}

export default {
  title: 'Markdown',
  examples: {
    'Every construct': () => <Markdown markdown={EVERY_CONSTRUCT} />,
    Playground,
    'Host elements': HostElements,
    'Wide table': WideTable,
    'Right to left': () => <Markdown autoFitRTL markdown={'> המעבורת הראשונה\n\n- רציף אחד\n- רציף שניים'} />,
    Typewriter,
    'Long text': LongText,
  },
} satisfies Family;
