/*
 * Explains why a dictation can't start or has failed. A failure is a known text key, a message
 * from the service or a caught cause, and it is turned into a code, a readable message and a hint
 * whether to retry. The check made before recording returns such a key, or nothing when no
 * requirement is missing.
 */
import { isPermissionError } from '../audio/realtime-recorder';

type DictationErrorCode =
  'permission_denied' | 'missing_config' | 'unsupported' | 'empty_result' | 'transport' | 'unknown';

export interface DictationError {
  code: DictationErrorCode;
  message: string;
  retryable: boolean;
  cause?: unknown;
}

/** The known failures, by the key of their text in the `voiceInput` namespace. */
const CODES = {
  missingConfig: 'missing_config',
  errorSecureContext: 'unsupported',
  errorMicNotSupported: 'unsupported',
  errorWebAudio: 'unsupported',
  errorGzip: 'unsupported',
  errorPermissionDenied: 'permission_denied',
  errorEmptyResult: 'empty_result',
  errorDisconnected: 'transport',
  errorConnectionTimeout: 'transport',
  errorWsNotConnected: 'transport',
} as const;

export type KnownFailure = keyof typeof CODES;
export type DictationFailure = KnownFailure | { serviceMessage: string } | { cause: unknown };

export function describeFailure(failure: DictationFailure, t: (key: string) => string): DictationError {
  if (typeof failure === 'string') {
    const code = CODES[failure];
    // Another attempt can't supply an address or a browser feature, so errorGzip is not retryable,
    // while errorEmptyResult is.
    return { code, message: t(failure), retryable: code !== 'missing_config' && code !== 'unsupported' };
  }
  if ('serviceMessage' in failure)
    return { code: 'transport', message: failure.serviceMessage, retryable: true };
  const { cause } = failure;
  if (isPermissionError(cause)) return { ...describeFailure('errorPermissionDenied', t), cause };
  // An Error with an empty message falls back to the general text, as does a cause that is not an
  // Error.
  const message = (cause instanceof Error && cause.message) || t('errorDisconnected');
  return { code: 'unknown', message, retryable: true, cause };
}

export function missingRequirement(serviceUrl: string): KnownFailure | undefined {
  if (!serviceUrl) return 'missingConfig';
  // Must precede the microphone check: browsers leave out mediaDevices in an insecure context, so
  // the microphone would be blamed instead.
  if (!globalThis.isSecureContext) return 'errorSecureContext';
  if (!navigator.mediaDevices?.getUserMedia) return 'errorMicNotSupported';
  if (!globalThis.AudioContext) return 'errorWebAudio';
  if (!globalThis.CompressionStream || !globalThis.DecompressionStream) return 'errorGzip';
  return undefined;
}
