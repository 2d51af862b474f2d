import { isAbortError } from '@shared/thrown-values';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../flow/message-of';
import type { LocalUploadMessages } from './local-upload-form-props';
import { type LocalUploadTranslate, unreadableText } from './local-upload-texts';
import {
  directorySourcesFromInput,
  hasDirectoryPicker,
  pickDirectoryWithPicker,
  pickedFileSources,
} from './sources/local-sources';
import type { LocalUploadSource } from './sources/local-upload-item';

interface LocalUploadPickerOptions {
  retentionLimit: number;
  message: LocalUploadMessages;
  translate: LocalUploadTranslate;
  onPicked(sources: LocalUploadSource[]): void;
}

const RESOLVING_AFTER_MS = 300;
const GIVE_UP_AFTER_MS = 10_000;
const BUSY_TOAST_INTERVAL_MS = 1500;

/** Opens the system's file and folder pickers, one at a time. The caller renders the two hidden inputs. */
export function useLocalUploadPickers({
  retentionLimit,
  message,
  translate,
  onPicked,
}: LocalUploadPickerOptions) {
  const fileInputRef = useRef<HTMLInputElement>(null);
  const directoryInputRef = useRef<HTMLInputElement>(null);
  const lastBusyToast = useRef(0);
  // "resolving": the picker has closed, but the browser is still listing a large selection.
  const [phase, setPhase] = useState<'idle' | 'open' | 'resolving'>('idle');
  const isPicking = phase !== 'idle';

  useEffect(() => {
    if (!isPicking) return;
    const picking = new AbortController();
    const { signal } = picking;
    const reset = () => setPhase('idle');
    let timers: number[] = [];
    const startTimers = () => {
      timers.forEach(clearTimeout);
      timers = [
        window.setTimeout(() => setPhase('resolving'), RESOLVING_AFTER_MS),
        window.setTimeout(reset, GIVE_UP_AFTER_MS),
      ];
    };
    window.addEventListener('focus', startTimers, { signal });
    // React has no `onCancel` for inputs.
    for (const input of [fileInputRef, directoryInputRef])
      input.current?.addEventListener('cancel', reset, { signal });
    return () => {
      picking.abort();
      timers.forEach(clearTimeout);
    };
  }, [isPicking]);

  function open(picker: () => void): void {
    if (!isPicking) {
      setPhase('open');
      picker();
    } else if (Date.now() - lastBusyToast.current >= BUSY_TOAST_INTERVAL_MS) {
      lastBusyToast.current = Date.now();
      message.info(
        translate('reading_local_files__please_try_later', {}, '正在读取本地文件，请稍后继续添加'),
      );
    }
  }

  async function pickDirectory(): Promise<void> {
    try {
      onPicked(await pickDirectoryWithPicker(retentionLimit));
    } catch (error) {
      const isCancelled = isAbortError(error);
      if (!isCancelled) message.error(messageOf(error) || unreadableText(translate));
    }
    setPhase('idle');
  }

  function take(input: HTMLInputElement, sources: LocalUploadSource[]): void {
    // Otherwise picking the same files again would fire no change event.
    input.value = '';
    setPhase('idle');
    onPicked(sources);
  }

  return {
    fileInputRef,
    directoryInputRef,
    isPickerResolvingSelection: phase === 'resolving',
    openFilePicker: () => open(() => fileInputRef.current?.click()),
    openDirectoryPicker: () =>
      open(hasDirectoryPicker() ? pickDirectory : () => directoryInputRef.current?.click()),
    handleFileChange: (input: HTMLInputElement) => take(input, pickedFileSources(input.files)),
    handleDirectoryChange: (input: HTMLInputElement) =>
      take(input, directorySourcesFromInput(input, retentionLimit)),
  };
}
