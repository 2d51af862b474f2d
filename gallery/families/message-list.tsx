/*
 * Puts the message list through long and short conversations, streamed answers, paging in both
 * directions and fixed bars. All examples draw on `messages`, whose ids are consecutive numbers
 * that serve as keys and also decide the role: odd ones are questions, even ones answers. The
 * parents own the items and the loading flags, and the list asks for more through callbacks.
 */
import { Bubble } from '@agent-ui/chat/bubble/bubble';
import { AgenticMarkdown } from '@agent-ui/chat/markdown/agentic-markdown';
import { ChatMessageList } from '@agent-ui/chat/message-list/chat/chat-message-list';
import { MessageList } from '@agent-ui/chat/message-list/message-list';
import type { ItemRenderContext, MessageListState } from '@agent-ui/chat/message-list/message-list-props';
import type { ListKey } from '@agent-ui/chat/message-list/scroll-types';
import { Button } from '@ui-base/controls/primitives/button';
import { type CSSProperties, useMemo, useState } from 'react';
import { LONG_TEXTS } from '../chat/sample-answers';
import { useStreamedText } from '../chat/use-streamed-text';
import type { Family } from '../family';

interface Message {
  id: number;
  text: string;
}

const FRAME: CSSProperties = {
  flex: 'none',
  width: 720,
  height: 520,
  border: '1px solid var(--kx-ui-color-border)',
};
const BAR: CSSProperties = { padding: '0 16px', background: 'var(--kx-ui-color-sunken)', lineHeight: '40px' };
const PAGE_SIZE = 30;
/**
 * Made once, because the streaming example compares the text received so far with this very string
 * to know when the run is done.
 */
const ANSWER = LONG_TEXTS.answer();

/**
 * Returns the ids `from` to `from + count - 1`. The text depends on the id alone, so building a
 * range again gives equal messages.
 */
function messages(from: number, count: number): Message[] {
  return Array.from({ length: count }, (_, index) => {
    const id = from + index;
    const sentences = 'Each directory keeps a short abstract, so an agent reads **only** what it needs. ';
    // Answers vary from one to seven sentences to give rows of different heights: id 8 has 1 + 8 %
    // 7 = 2 of them.
    return {
      id,
      text: id % 2 ? `问题 ${id}：记忆是怎样保存的？` : `Answer ${id}. ${sentences.repeat(1 + (id % 7))}`,
    };
  });
}

const getItemKey = ({ id }: Message) => id;

/**
 * The parity must agree with `messages`: questions become a bubble at the end, answers are
 * rendered as markdown.
 */
function renderItem({ item }: ItemRenderContext<Message>) {
  return item.id % 2 ? (
    <Bubble placement="end" content={item.text} />
  ) : (
    <AgenticMarkdown markdown={item.text} />
  );
}

function Conversations() {
  // Undefined until a button is pressed; the list then has the key `none` and no items, which
  // brings up the empty state.
  const [listKey, setListKey] = useState<'long' | 'short'>();
  // Goes to the frame as `hidden` and to the list as `active`, so the list knows that it has no
  // visible size to measure.
  const [hidden, setHidden] = useState(false);
  const [narrow, setNarrow] = useState(false);
  // Created once and handed to the list on every render, so the state stored under one key is
  // still there after a switch to the other conversation and back.
  const [stateStore] = useState(() => new Map<ListKey, MessageListState>());
  const [conversations] = useState(() => ({ long: messages(1, 5000), short: messages(1, 4) }));
  return (
    <>
      <div className="gallery-column" style={{ width: 120 }}>
        <Button onClick={() => setListKey('long')}>Long</Button>
        <Button onClick={() => setListKey('short')}>Short</Button>
        <Button onClick={() => setHidden(!hidden)}>Hide</Button>
        <Button onClick={() => setNarrow(!narrow)}>Narrow</Button>
      </div>
      <div style={{ ...FRAME, width: narrow ? 420 : FRAME.width }} hidden={hidden}>
        <ChatMessageList
          listKey={listKey ?? 'none'}
          items={listKey ? conversations[listKey] : []}
          getItemKey={getItemKey}
          renderItem={renderItem}
          active={!hidden}
          stateStore={stateStore}
          sideMenu={{
            emptyState: 'Choose a conversation.',
            getItemLabel: ({ index }) => `#${index + 1}`,
            getItemDescription: ({ item }) => item.text,
          }}
        />
      </div>
    </>
  );
}

/**
 * Starts with 20 messages. Pressing the button adds the question as 21, and the answer follows as
 * 22 when its first text arrives. These numbers are fixed in several places, so the length of the
 * history can't change alone.
 */
function Streaming({ mode, question }: { mode: 'top' | 'bottom'; question?: string }) {
  const [asked, setAsked] = useState(false);
  const text = useStreamedText(ANSWER, asked);
  // The component renders again with every piece of streamed text. The memo keeps the earlier
  // messages the same objects meanwhile.
  const earlier = useMemo(
    () =>
      asked && question ? [...messages(1, 20), { id: 21, text: question }] : messages(1, asked ? 21 : 20),
    [asked, question],
  );
  // The run is anchored to the question's key, 21, and stays `running` until the text equals the
  // whole answer. An empty text adds no item, so there is no blank row while waiting.
  return (
    <>
      <Button onClick={() => setAsked(true)}>Ask</Button>
      <div style={FRAME}>
        <ChatMessageList
          listKey="streaming"
          items={text ? [...earlier, { id: 22, text }] : earlier}
          getItemKey={getItemKey}
          renderItem={renderItem}
          run={asked ? { runKey: 21, anchorItemKey: 21, status: text === ANSWER ? 'done' : 'running' } : null}
          turnAnchor={{ mode, behavior: 'smooth' }}
          followOutput="smooth"
          atEndThreshold={8}
        />
      </div>
    </>
  );
}

/** A page arrives only when the button is pressed, so that the wait can be looked at. */
function OlderPages() {
  // Begins with the ids 91 to 120, which leaves exactly three older pages, starting at 61, 31 and
  // 1.
  const [items, setItems] = useState(() => messages(1 + 3 * PAGE_SIZE, PAGE_SIZE));
  const [requests, setRequests] = useState(0);
  const [isLoading, setLoading] = useState(false);
  // Only records the request. The count is displayed, so a list that asks more than once for a
  // page gives itself away.
  const onLoad = () => {
    setRequests(requests + 1);
    setLoading(true);
  };
  const deliver = () => {
    // Continues backwards from the first id: 91 - 30 = 61. The list is never empty, since pages
    // are only added, so the first item exists. At id 1 `hasMore` turns false.
    setItems([...messages(items[0]!.id - PAGE_SIZE, PAGE_SIZE), ...items]);
    setLoading(false);
  };
  return (
    <>
      <Button disabled={!isLoading} onClick={deliver}>
        Deliver
      </Button>
      <output>{requests}</output>
      <div style={FRAME}>
        <ChatMessageList
          listKey="paged"
          items={items}
          getItemKey={getItemKey}
          renderItem={renderItem}
          pagination={{ before: { hasMore: items[0]!.id > 1, isLoading, onLoad } }}
        />
      </div>
    </>
  );
}

/** Newer pages load by themselves. A larger font is another layout, in which every row is measured again. */
function Bars() {
  // Grows from 30 to 60 to 90, where `hasMore` becomes false.
  const [count, setCount] = useState(PAGE_SIZE);
  const [fontSize, setFontSize] = useState(13);
  // Changing the font keeps the same array, so the list sees a new layout but no new items.
  const items = useMemo(() => messages(1, count), [count]);
  // The initial target, key 10, has to be within the first page of 30, as nothing else is loaded
  // at that point.
  return (
    <>
      <Button onClick={() => setFontSize(fontSize === 13 ? 18 : 13)}>Font</Button>
      <div style={{ ...FRAME, fontSize }}>
        <ChatMessageList
          listKey="bars"
          layoutKey={fontSize}
          items={items}
          getItemKey={getItemKey}
          renderItem={renderItem}
          initialTarget={{ kind: 'key', key: 10, options: { align: 'start' } }}
          pagination={{
            after: { hasMore: count < 3 * PAGE_SIZE, onLoad: () => setCount(count + PAGE_SIZE) },
          }}
          sideMenu={{ side: 'left' }}
          slots={{
            stickyHeader: <div style={BAR}>Sticky header</div>,
            header: <div style={{ ...BAR, background: 'none' }}>Header</div>,
            footer: <div style={{ ...BAR, background: 'none' }}>Footer</div>,
            stickyFooter: <div style={BAR}>Sticky footer</div>,
          }}
        />
      </div>
    </>
  );
}

function Simple() {
  const [count, setCount] = useState(20);
  return (
    <>
      <Button onClick={() => setCount(count + 2)}>Add</Button>
      <div style={FRAME}>
        <MessageList.Simple
          listKey="simple"
          items={messages(1, count)}
          getItemKey={getItemKey}
          renderItem={renderItem}
          scrollerStyle={{ padding: '0 16px' }}
        />
      </div>
    </>
  );
}

/**
 * The inline components are created once with the module, so their identity is stable and a render
 * of the page doesn't remount them. The tall question is nine lines; `trim` removes the last line
 * break.
 */
export default {
  title: 'Message list',
  examples: {
    Conversations,
    'Following an answer': () => <Streaming mode="bottom" />,
    'Question held at the top': () => <Streaming mode="top" />,
    'Tall question': () => <Streaming mode="top" question={'A line of a pasted log\n'.repeat(9).trim()} />,
    'Older pages': OlderPages,
    'Bars and newer pages': Bars,
    Simple,
  },
} satisfies Family;
