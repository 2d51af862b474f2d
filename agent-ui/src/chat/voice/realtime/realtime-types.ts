import type { Fields } from '@shared/untyped-input';
import type { Player, PlayerOptions } from '../audio/pcm-stream-player';
import type { Recorder } from '../audio/realtime-recorder';

export type RealtimeVoicePhase =
  'idle' | 'connecting' | 'listening' | 'user-speaking' | 'thinking' | 'assistant-speaking' | 'error';

export interface RealtimeVoiceMessage {
  id: string;
  role: 'user' | 'assistant';
  text: string;
  status: 'streaming' | 'completed';
}

export interface RealtimeVoiceError {
  code?: string;
  message: string;
}

export interface RealtimeVoiceSnapshot {
  phase: RealtimeVoicePhase;
  messages: RealtimeVoiceMessage[];
  inputLevel: number;
  microphoneMuted: boolean;
  speakerMuted: boolean;
  sessionId?: string;
  error?: RealtimeVoiceError;
}

export type RealtimeEvent = Fields & { type: string };

export interface RealtimeVoiceOptions {
  /** `realtimeVoiceUrl` of the product settings. Any authentication is part of it: never log it. */
  url?: string;
  /** Called at every connect, for short-lived signed URLs. */
  resolveUrl?(): Promise<string>;
  /** Without a model or voice, the service chooses its default. */
  model?: string;
  voice?: string;
  language?: string;
  instructions?: string;
  inputSampleRate?: number;
  outputSampleRate?: number;
  connectionTimeoutMs?: number;
  /** The assistant speaks this first. */
  greeting?: string | false;
  extension?: object;
  webSocketFactory?(url: string): WebSocket;
  recorderFactory?(): Recorder;
  playerFactory?(options: PlayerOptions): Player;
  onProtocolEvent?(event: RealtimeEvent): void;
  /** A diagnostic trace that never carries the URL, audio or message texts. */
  onDebug?(entry: { type: string; detail?: object }): void;
}
