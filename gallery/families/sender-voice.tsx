import { SenderMobile } from '@agent-ui/chat/mobile-sender/sender-mobile';
import { Sender } from '@agent-ui/chat/sender/sender';
import type { SenderHandle } from '@agent-ui/chat/sender/sender-props';
import { VoiceInput } from '@agent-ui/chat/voice/dictation/voice-input';
import type { VoiceChatEntry } from '@agent-ui/chat/voice/realtime/voice-chat-entries';
import { useVoice } from '@agent-ui/chat/voice/use-voice';
import { Input } from 'antd';
import { useRef, useState } from 'react';
import { type Family, say } from '../family';

const origin = new URLSearchParams(location.search).get('speech') ?? '';
const dictation = {
  endpoint: origin && `${origin}/api/v3/stream/dictation_async`,
  apiKey: 'gallery-speech-key',
};
const callUrl = origin && `${origin}/voice?api_key=${dictation.apiKey}`;

/** Submitting the form reloads the page with the address in its query. */
function SpeechService() {
  return (
    <form className="gallery-column" style={{ width: 560 }}>
      <input type="hidden" name="family" value="sender-voice" />
      <Input
        name="speech"
        defaultValue={origin}
        placeholder={say(
          '示例服务器的 speech 地址（ws://…），按回车应用',
          'The speech address of the sample server (ws://…), then Enter',
        )}
      />
    </form>
  );
}

function DictationAndCall() {
  const [entries, setEntries] = useState<VoiceChatEntry[]>([]);
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const voice = useVoice({
    dictation,
    realtime: { sessionOptions: { url: callUrl }, chat: { setMessages: setEntries } },
  });
  return (
    <div className="gallery-column" style={{ width: 560 }}>
      <div
        ref={setStage}
        role="log"
        className="gallery-box"
        style={{ position: 'relative', height: 240, overflow: 'auto' }}
      >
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
  const senderRef = useRef<SenderHandle>(null);
  const [error, setError] = useState('');
  return (
    <div className="gallery-column" style={{ width: 560 }}>
      <Sender
        ref={senderRef}
        richTextAreaProps={{ minRows: 1 }}
        renderSubmit={() => (
          <VoiceInput
            senderRef={senderRef}
            {...dictation}
            onError={({ code, message }) => setError(code === 'missing_config' ? message : '')}
          />
        )}
      />
      {error}
    </div>
  );
}

function Phone() {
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
    'Speech service': SpeechService,
    'Dictation and call': DictationAndCall,
    'Dictation alone': DictationAlone,
    Phone,
  },
} satisfies Family;
