/*
 * Shows the console's chat with three optional features: activation before use, attachments, and
 * automatic memory commits. Each example passes different chat options to Pane, which supplies the
 * common frame, and connected wraps it in the sample server. The activation is simulated with a
 * counter and short delays, while the attachments example extends the built-in bot service.
 */
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { Console } from '@workspace-ui/modules/console/console';
import { createHalvetBotService } from '@workspace-ui/modules/console/conversation/service/create-halvet-bot-service';
import type { HalvetBotService } from '@workspace-ui/modules/console/options/bot-service';
import type { ChatActivation, ChatOptions } from '@workspace-ui/modules/console/options/chat-options';
import { type ComponentType, useMemo, useState } from 'react';
import { SAMPLE_UPLOADS } from '../chat/sample-uploads';
import type { Family } from '../family';
import { SampleServerProvider } from '../sample-server-provider';

/**
 * Read once when the module loads, so changing the width takes a reload: '?width=600' gives 600
 * pixels, and leaving it out gives 396.
 */
const WIDTH = Number(new URLSearchParams(location.search).get('width') ?? 396);
const FRAME = { width: WIDTH, height: 640, border: '1px solid var(--kx-ui-color-border)' };

const pause = () => new Promise((resolve) => setTimeout(resolve, 600));

/** A bot that has to be enabled, and whose first start fails. */
function sampleActivation(): ChatActivation {
  // Counts attempts, not successes. The first start raises it to 1 and throws, so the status
  // remains 'not-started'; the second raises it to 2 and the status becomes 'ready'.
  let starts = 0;
  return {
    isEligible: async () => true,
    // The counter is read after the pause, so a start that finishes its own wait in the meantime
    // is already taken into account.
    getStatus: () => pause().then(() => (starts > 1 ? 'ready' : 'not-started')),
    async start() {
      await pause();
      if (++starts === 1) throw new Error('No worker is free.');
    },
  };
}

const Pane = (options: ChatOptions) => <Console style={FRAME} chatOptions={options} />;

function Activation() {
  // Passed as an initializer, so each mount gets its own counter and re-rendering does not bring
  // the failure back.
  const [activation] = useState(sampleActivation);
  return <Pane activation={activation} />;
}

function Attachments() {
  const client = useClientOrDefault();
  // Memoized so that the chat keeps one service until the client changes, instead of a new one on
  // each render.
  const service = useMemo((): HalvetBotService => {
    const builtIn = createHalvetBotService(client);
    // The sample bot reads no files, so it gets only the text.
    const stream: HalvetBotService['stream'] = (draft, signal) =>
      builtIn.stream({ ...draft, attachments: [] }, signal);
    // The overrides must follow the spread, or the built-in stream would win and the attachments
    // would reach the sample bot.
    return { ...builtIn, stream, attachmentUpload: SAMPLE_UPLOADS };
  }, [client]);
  return <Pane service={service} />;
}

const AutomaticCommit = () => <Pane autoMemoryCommit={{ recoveryKey: 'gallery' }} />;

const connected = (Example: ComponentType) => () => (
  <SampleServerProvider>
    <Example />
  </SampleServerProvider>
);

export default {
  title: 'Conversation options',
  examples: {
    Activation: connected(Activation),
    Attachments: connected(Attachments),
    'Automatic commit': connected(AutomaticCommit),
  },
} satisfies Family;
