/*
 * Shows three ways to speak to the chat input: a Sender wired to both dictation and a realtime
 * call, a Sender whose submit slot holds a dictation button, and the mobile sender. All three take
 * the same dictation settings, and the call's URL reuses their host and key. Call messages go from
 * the voice hook into local state and from there into the log.
 */
import { SenderMobile } from '@agent-ui/chat/mobile-sender/sender-mobile';
import { Sender } from '@agent-ui/chat/sender/sender';
import type { SenderHandle } from '@agent-ui/chat/sender/sender-props';
import { VoiceInput } from '@agent-ui/chat/voice/dictation/voice-input';
import type { VoiceChatEntry } from '@agent-ui/chat/voice/realtime/voice-chat-entries';
import { useVoice } from '@agent-ui/chat/voice/use-voice';
import { useRef, useState } from 'react';
import { type Family, say } from '../family';

/**
 * The host, port included, comes from the page, so speech connections go back to the server that
 * served the gallery.
 */
const SPEECH = `ws://${location.host}/sample-speech`;
const dictation = { endpoint: `${SPEECH}/api/v3/stream/dictation_async`, apiKey: 'gallery-speech-key' };
const callUrl = `${SPEECH}/voice?api_key=${dictation.apiKey}`;

/** The call's overlay covers the whole chat, the Sender included. */
function DictationAndCall() {
  const [entries, setEntries] = useState<VoiceChatEntry[]>([]);
  // State rather than a ref: storing the element causes another render, so the Sender receives the
  // real container after a first render with null.
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const voice = useVoice({
    dictation,
    realtime: { sessionOptions: { url: callUrl }, chat: { setMessages: setEntries } },
  });
  return (
    <div ref={setStage} className="gallery-column" style={{ position: 'relative', width: 560 }}>
      <div role="log" className="gallery-box" style={{ height: 240, overflow: 'auto' }}>
        {entries.map(({ id, message }) => (
          <p key={id} style={{ textAlign: message.role === 'user' ? 'end' : 'start' }}>
            {message.content}
          </p>
        ))}
      </div>
      <Sender
        voice={voice}
        voicePortalContainer={stage}
        holdSpaceToTalk
        richTextAreaProps={{ placeholder: say('按住空格说话', 'Hold Space to talk') }}
      />
    </div>
  );
}

function DictationAlone() {
  // One ref serves two components: the Sender fills it, and the voice button reaches the input
  // through it.
  const senderRef = useRef<SenderHandle>(null);
  return (
    <div className="gallery-column" style={{ width: 560 }}>
      <Sender
        ref={senderRef}
        richTextAreaProps={{ minRows: 1 }}
        renderSubmit={() => <VoiceInput senderRef={senderRef} {...dictation} />}
      />
    </div>
  );
}

function Phone() {
  // Lets the send handler empty the input by setting a value with no parts.
  const ref = useRef<SenderHandle>(null);
  const [error, setError] = useState('');
  return (
    <div className="gallery-column" style={{ width: 360, marginTop: 24 }}>
      <SenderMobile
        ref={ref}
        {...dictation}
        onError={({ message }) => setError(message)}
        onSend={() => ref.current?.setValue([])}
      />
      {error}
    </div>
  );
}

export default {
  title: 'Voice input',
  examples: {
    'Dictation and call': DictationAndCall,
    'Dictation alone': DictationAlone,
    Phone,
  },
} satisfies Family;
