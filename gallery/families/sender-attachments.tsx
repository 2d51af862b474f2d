/*
 * Shows what surrounds a chat input: uploads, previews, scroll areas, parameters, a message queue
 * and quotes. Uploads never leave the browser, as a timer stands in for the server and the
 * pictures are generated as data URLs. Where two components must cooperate, the example joins them
 * through shared state or a ref: dropped files go to the upload in the input's header, a queued
 * message goes back into the input for editing, and a quote is edited in the text it belongs to.
 */
import { ParamsConfig } from '@agent-ui/chat/params/params-config';
import type { ParamsConfigItem } from '@agent-ui/chat/params/params-item';
import { ImageRatio } from '@agent-ui/chat/params/ratio-config';
import type { QueuedMessage } from '@agent-ui/chat/queue/queue-types';
import { SendMessageQueue } from '@agent-ui/chat/queue/send-message-queue';
import { AnnotatableText, type AnnotatableTextHandle } from '@agent-ui/chat/quotes/annotatable-text';
import type { QuoteItem } from '@agent-ui/chat/quotes/quote-item';
import { QuoteReference } from '@agent-ui/chat/quotes/quote-reference';
import { ScrollArea } from '@agent-ui/chat/scroll-area/scroll-area';
import { Sender } from '@agent-ui/chat/sender/sender';
import type { SenderHandle } from '@agent-ui/chat/sender/sender-props';
import { textToValue, valueToText } from '@agent-ui/chat/sender/value/sender-value';
import { StackUpload } from '@agent-ui/chat/upload/stack/stack-upload';
import { Upload } from '@agent-ui/chat/upload/upload';
import type { UploadFileRecord, UploadHandle, UploadRequest } from '@agent-ui/chat/upload/upload-types';
import { Form } from 'antd';
import { useRef, useState } from 'react';
import clipUrl from '../../sample-server/content/files/resources/recordings/sprint-review/sprint-review.mp4?url';
import { type Family, say } from '../family';

const WIDE = { width: 560 };

/**
 * The name is also the uid, so names must differ within one list. The hue is an angle on the color
 * wheel, used for a light background and a darker hill.
 */
function picture(name: string, hue: number): UploadFileRecord {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="240"><rect width="320" height="240" fill="hsl(${hue} 50% 70%)"/><path d="M0 240 120 90l70 80 50-40 80 110" fill="hsl(${hue} 40% 35%)"/></svg>`;
  // Encoding is needed because the SVG contains percent signs, as in 50%, which a URL would read
  // as the start of an escape.
  return {
    uid: name,
    name,
    type: 'image/svg+xml',
    status: 'done',
    url: `data:image/svg+xml,${encodeURIComponent(svg)}`,
  };
}

const PICTURES = [picture('dawn', 30), picture('noon', 200), { ...picture('dusk', 290), label: '黄昏' }];

/** Stands in for a server: reports progress for half a second, and then success. */
function pretendToUpload({ onProgress, onSuccess }: UploadRequest) {
  // Ticks come every 100 ms: the first four report 20, 40, 60 and 80, and the fifth, at 500 ms,
  // reports success instead of 100.
  let percent = 0;
  const timer = setInterval(() => {
    percent += 20;
    if (percent < 100) return onProgress(percent);
    // Stops the timer before reporting, so success can't be reported twice.
    clearInterval(timer);
    onSuccess();
  }, 100);
  // After an abort neither callback is called again.
  return { abort: () => clearInterval(timer) };
}

function Tiles() {
  // The status follows the spread, so it replaces the 'done' that picture sets.
  const unfinished: UploadFileRecord[] = [
    { ...picture('uploading', 100), status: 'uploading', percent: 40 },
    { ...picture('failed', 0), status: 'error' },
  ];
  return (
    <div style={WIDE}>
      <Upload defaultFileList={[...PICTURES, ...unfinished]} customRequest={pretendToUpload} />
    </div>
  );
}

/** Three seconds of a soft tone as raw 16-bit samples, which the browser can't play without a WAV header. */
function rawTone(): string {
  // At 16,000 samples a second, 48,000 samples last three seconds. One wave takes about 37.7
  // samples (6 times 2π), which is a tone near 424 Hz. The amplitude of 2000 is far below the
  // 16-bit limit of 32,767, so nothing overflows.
  const samples = Int16Array.from({ length: 48_000 }, (_, index) => 2000 * Math.sin(index / 6));
  return URL.createObjectURL(new Blob([samples]));
}

function Previews() {
  // The initializer function runs on mount and not on later renders, so the tone's blob and its
  // URL aren't created again each time. The clip's URL is resolved against the page to make it
  // absolute.
  const [files] = useState<UploadFileRecord[]>(() => [
    picture('noon', 200),
    { uid: 'clip', name: 'clip.mp4', status: 'done', url: new URL(clipUrl, location.href).href },
    { uid: 'tone', name: 'tone.pcm', status: 'done', url: rawTone() },
  ]);
  return <Upload.FileList readonly fileList={files} />;
}

/**
 * Both areas show the same twelve cells, first in a row and then in a column with controls that
 * always show.
 */
function Scrolling() {
  const stops = Array.from({ length: 12 }, (_, index) => `${say('码头', 'Pier')} ${index + 1}`);
  const cells = stops.map((stop) => (
    <div key={stop} className="gallery-box">
      {stop}
    </div>
  ));
  return (
    <>
      <ScrollArea style={{ width: 360 }}>{cells}</ScrollArea>
      <ScrollArea direction="vertical" showControls="always" style={{ width: 160, height: 160 }}>
        {cells}
      </ScrollArea>
    </>
  );
}

/**
 * Dropping and pasting happen outside the Upload, so both reach it through the ref. Files are
 * ignored while no Upload is mounted.
 */
function Files() {
  const uploadRef = useRef<UploadHandle>(null);
  const files: UploadFileRecord[] = [
    { uid: '1', name: 'timetable.pdf', status: 'done', response: { size: 153_600 } },
    { uid: '2', name: 'gate-logs-of-the-whole-summer.zip', status: 'uploading', percent: 64 },
    { uid: '3', name: 'boarding.avi', status: 'error' },
  ];
  return (
    <Upload.DropWrapper style={WIDE} onDropFiles={(dropped) => uploadRef.current?.uploadFiles(dropped)}>
      <Sender
        renderHeader={() => (
          <Upload ref={uploadRef} defaultFileList={files} customRequest={pretendToUpload} />
        )}
        richTextAreaProps={{
          minRows: 1,
          placeholder: say('拖入或粘贴文件', 'Drop or paste files'),
          onPasteFile: (pasted) => uploadRef.current?.uploadFiles(pasted),
        }}
      />
    </Upload.DropWrapper>
  );
}

/**
 * The chosen parameters live in the Sender's form, not in state here; only the text of the last
 * send is kept, to be printed below.
 */
function StackAndParameters() {
  const [sent, setSent] = useState('');
  // Each field name must match a key of the initial image value: ratio, size and count. The
  // starting count of 4 lies within the slider's range of 1 to 8.
  const items: ParamsConfigItem[] = [
    {
      type: 'ratio',
      field: 'ratio',
      label: say('比例', 'Ratio'),
      componentProps: { options: [ImageRatio.Ratio_Adaptive, '1:1', '3:4', '16:9', '9:16'] },
    },
    {
      type: 'radio',
      field: 'size',
      label: say('清晰度', 'Size'),
      componentProps: { options: ['1K', '2K', '4K'] },
    },
    { type: 'slider', field: 'count', label: say('张数', 'Count'), componentProps: { min: 1, max: 8 } },
  ];
  // The form item's name, image, ties the parameters to the initial values, so both must be
  // renamed together. The custom body and footer have to place the text area and the send button
  // themselves.
  return (
    <div className="gallery-column" style={WIDE}>
      <Sender
        formProps={{ initialValues: { image: { ratio: '16:9', size: '2K', count: 4 } } }}
        richTextAreaProps={{ placeholder: say('描述画面', 'Describe the picture') }}
        renderBody={({ components }) => (
          <div style={{ display: 'grid', gridTemplateColumns: 'auto 1fr', gap: 12 }}>
            <StackUpload defaultFileList={PICTURES} customRequest={pretendToUpload} />
            {components.richTextAreaComponent}
          </div>
        )}
        renderFooter={({ components }) => (
          <div style={{ display: 'flex', justifyContent: 'space-between' }}>
            <Form.Item name="image" noStyle>
              <ParamsConfig items={items} />
            </Form.Item>
            {components.sendBtnComponent}
          </div>
        )}
        onSend={(_, { params }) => setSent(JSON.stringify(params))}
      />
      {sent && <output>{sent}</output>}
    </div>
  );
}

/** Sending adds a message to the queue, or saves the one that is being edited. */
function Queue() {
  const senderRef = useRef<SenderHandle>(null);
  const [items, setItems] = useState<QueuedMessage[]>([
    { id: 'a', text: '先查三号检票机' },
    { id: 'b', text: '再看这几张照片', attachments: PICTURES },
    { id: 'c', text: '最后写一页说明' },
  ]);
  const [editingId, setEditingId] = useState<string>();
  // Compares objects, not ids, so the queue must pass back the very entry it was given. It handles
  // sending at once as well, which here just takes the message out of the queue.
  const remove = (entry: QueuedMessage) => setItems(items.filter((item) => item !== entry));
  // Loads the text before focusing, so the cursor lands after the last character. A message
  // without text starts from an empty one.
  const edit = ({ id, text = '' }: QueuedMessage) => {
    setEditingId(id);
    senderRef.current?.setValue(textToValue(text));
    senderRef.current?.getEditor()?.commands.focus('end');
  };
  // An edited message keeps its place, id and attachments, and only its text changes; a new one
  // goes to the end.
  const save = (text: string) => {
    if (editingId) setItems(items.map((item) => (item.id === editingId ? { ...item, text } : item)));
    else setItems([...items, { id: crypto.randomUUID(), text }]);
    // Leaving edit mode here makes the next send add a message instead of overwriting the same one
    // again.
    setEditingId(undefined);
    senderRef.current?.setValue([]);
  };
  return (
    <div className="gallery-column" style={WIDE}>
      <SendMessageQueue
        items={items}
        editingId={editingId}
        onReorder={setItems}
        onImmediatelySend={remove}
        onDelete={remove}
        onEdit={edit}
      />
      <Sender
        ref={senderRef}
        richTextAreaProps={{ minRows: 1, placeholder: say('加入队列', 'Add to the queue') }}
        onSend={(_, { content }) => save(valueToText(content))}
      />
    </div>
  );
}

function Quotes() {
  const textRef = useRef<AnnotatableTextHandle>(null);
  // The offsets count characters of the paragraph across the strong element, from zero and without
  // the end: 6 to 12 covers the six characters of the quoted time. They must be adjusted whenever
  // the text before them changes.
  const [quotes, setQuotes] = useState<QuoteItem[]>([
    { id: 1, text: '六点四十五分', comment: '周末也一样吗？', extra: { start: 6, end: 12 } },
  ]);
  // The text and the reference list share one array, so a change in either shows in both. Editing
  // passes an index, which points to the right quote only because both use the same order.
  return (
    <div className="gallery-column" style={WIDE}>
      <AnnotatableText ref={textRef} value={quotes} onChange={setQuotes}>
        <p>
          第一班船早上六点<strong>四十五</strong>分从一号码头出发，大雾时改由二号码头发船。
        </p>
      </AnnotatableText>
      <QuoteReference
        value={quotes}
        onChange={setQuotes}
        onEdit={(_, index) => textRef.current?.editByIndex(index)}
      />
    </div>
  );
}

export default {
  title: 'Attachments, queue, parameters and quotes',
  examples: { Tiles, Previews, Files, Scrolling, 'Stack and parameters': StackAndParameters, Queue, Quotes },
} satisfies Family;
