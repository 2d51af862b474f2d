/*
 * Joins the record list, the command input and the completion palette into one console. Text lives
 * with the caller: typing, picked commands and presets all go through the editor to onValueChange
 * and come back as value. Submitting goes from the editor through submit to onSubmit, and the
 * outcome arrives as new records. Two contexts carry labels, handlers and the pick function down
 * to the records.
 */
import './command-console-inner.css';
import { useNow } from '@ui-base/state/use-now';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { useRef } from 'react';
import type { CommandConsoleProps } from './command-console-props';
import { CommandViewContext, PickCommandContext } from './command-view-context';
import { CommandAssist } from './completion/command-assist';
import { canonicalCommandText } from './completion/match-command-prefix';
import { CommandComposer } from './composer/command-composer';
import { useCommandEditor } from './composer/use-command-editor';
import { CommandEmptyState } from './quick-commands/command-empty-state';
import { QuickActionBar } from './quick-commands/quick-action-bar';
import { type ResolvedQuickCommand, resolveQuickCommands } from './quick-commands/resolve-quick-commands';
import { CommandRecordView } from './results/command-record-view';
import { relativeRecordTime } from './results/relative-record-time';
import { useCommandViewValue } from './use-command-view-value';
import { useStickToBottom } from './use-stick-to-bottom';

/**
 * One shared array keeps the defaults identical between renders; a new [] each time would look
 * like a change to anything that compares by identity.
 */
const NONE = [] as const;

export function CommandConsoleInner({
  records,
  value,
  history = records,
  disabled = false,
  busy = false,
  emptyState,
  quickCommands = NONE,
  commands = NONE,
  commandGroups = NONE,
  inputRef,
  onValueChange,
  onSubmit,
  onOpenUri,
  onCopy,
  onCancel,
  labels,
  className,
  ...root
}: Omit<CommandConsoleProps, 'slots' | 'locale'>) {
  const emit = useEmitEvent();
  const exposureRef = useExposureEvent('console_command_panel_show');
  const composerRef = useRef<HTMLDivElement>(null);
  const view = useCommandViewValue({ labels, onOpenUri, onCopy, onCancel });
  const list = useStickToBottom(records);
  // The current time is passed to every record, so ages such as "5 minutes ago" move on without
  // new records.
  const now = useNow();
  // Without onValueChange the text can't change, so the console counts as locked even when it is
  // neither disabled nor busy.
  const isEditable = !disabled && !busy && onValueChange !== undefined;

  // Sticking comes before the caller's handler, so the list is already set to follow when that
  // handler adds a record.
  const submit = (line: string) => {
    emit('command_console_command_submit');
    list.stick();
    onSubmit?.(line);
  };
  // The editor gets no submit function when the caller gave none, instead of one that would log a
  // submission and do nothing.
  const editor = useCommandEditor({
    value,
    history,
    commands,
    commandGroups,
    busy,
    isEditable,
    onValueChange,
    onSubmit: onSubmit && submit,
  });
  // The stable identity keeps the context value the same while the user types; it switches to
  // undefined only when the input locks. The text is brought to its canonical form first, unlike a
  // preset, whose value goes in as written.
  const pickCommand = useStableCallback((text: string) =>
    editor.setText(canonicalCommandText(text, commands)),
  );

  const presets = resolveQuickCommands(quickCommands, commands);
  const pickPreset = (preset: ResolvedQuickCommand) => {
    emit('console_command_preset_select');
    editor.setText(preset.value);
  };

  // Presets appear in the empty state while there are no records and move to the bar in the
  // composer once there are some. The palette takes its position from the composer's element
  // through composerRef.
  return (
    <CommandViewContext value={view}>
      <PickCommandContext value={isEditable ? pickCommand : undefined}>
        <div {...root} ref={exposureRef} className={classNames('kx-command-console', className)}>
          <div ref={list.ref} className="kx-command-console__body" onScroll={list.onScroll}>
            {records.map((record) => (
              <CommandRecordView
                key={record.id}
                record={record}
                commands={commands}
                time={relativeRecordTime(record, view.labels, now)}
              />
            ))}
            {records.length === 0 && (
              <CommandEmptyState
                custom={emptyState}
                presets={presets}
                disabled={!isEditable}
                onPick={pickPreset}
              />
            )}
          </div>
          {editor.completion.showSuggestions && (
            <CommandAssist
              id={editor.paletteId}
              anchorRef={composerRef}
              completion={editor.completion}
              activeIndex={editor.activeIndex}
              onActiveIndexChange={editor.highlight}
              onPick={pickCommand}
              onDismiss={editor.dismiss}
            />
          )}
          <CommandComposer
            ref={composerRef}
            inputRef={inputRef}
            editor={editor}
            value={value}
            disabled={disabled}
            busy={busy}
            readOnly={!onValueChange}
          >
            {records.length > 0 && presets.length > 0 && (
              <QuickActionBar presets={presets} disabled={!isEditable} onPick={pickPreset} />
            )}
          </CommandComposer>
        </div>
      </PickCommandContext>
    </CommandViewContext>
  );
}
