/*
 * Supplies the small building blocks from which the rows and their details are made: status icons,
 * inline code, diff counts, labelled values, JSON and the shell block. Each one takes its class
 * names, and where needed its translated texts, from `useActivityLook`, and leaves the shortening
 * and splitting of text to the format helpers. They hold no timeline state. Only the shell block
 * reacts to the user, by copying what it shows.
 */
import { useCopy } from '@ui-base/copying/use-copy';
import { classNames } from '@ui-base/text/class-names';
import type { ReactNode } from 'react';
import {
  AlertIcon,
  CheckIcon,
  CopyIcon,
  DeclinedIcon,
  FailedIcon,
  QueuedIcon,
  RingIcon,
  RunningIcon,
  SuccessIcon,
} from '../chat-icons';
import { cutOutputLines, formatJsonBlock, splitInlineCode } from './activity-formats';
import type { ActivityStatus } from './activity-item';
import { commandShellStatusText } from './activity-titles';
import { useActivityLook } from './use-activity-look';

export const DEFAULT_MAX_OUTPUT_LINES = 12;

/**
 * A Map rather than a plain object, because the icon is looked up with any string: a status such
 * as "constructor" finds nothing here instead of an inherited property.
 */
const STATUS_ICONS = new Map(
  Object.entries({
    queued: QueuedIcon,
    running: RunningIcon,
    success: SuccessIcon,
    failed: FailedIcon,
    declined: DeclinedIcon,
    pendingApproval: AlertIcon,
  }),
);

export function ActivityStatusIcon({ status }: { status: string }) {
  const { classes } = useActivityLook();
  // A status outside the table gets the ring, so custom rows can use their own status names.
  const Icon = STATUS_ICONS.get(status) ?? RingIcon;
  return (
    <Icon
      width={14}
      height={14}
      className={classes('statusIcon', status === 'running' && 'spin')}
      data-status={status}
    />
  );
}

export function ActivityInlineCode({ children, className }: { children: ReactNode; className?: string }) {
  const { classes } = useActivityLook();
  return <code className={classNames(classes('reasoningCode'), className)}>{children}</code>;
}

export function TextWithInlineCode({ text }: { text: string }) {
  // Relies on code standing at the odd indexes. A text that starts with code still works, because
  // the split then puts an empty string at index 0.
  return splitInlineCode(text).map((piece, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: a piece is identified by its place in the text
    index % 2 ? <ActivityInlineCode key={index}>{piece}</ActivityInlineCode> : piece,
  );
}

export function ActivityFileDiffStats({ additions, deletions }: { additions?: number; deletions?: number }) {
  const { classes } = useActivityLook();
  // Nothing is shown when both counts are unknown. If just one is known, the other reads as 0: 3
  // additions alone give "+3 -0".
  if (additions === undefined && deletions === undefined) return null;
  return (
    <span className={classes('fileDiffStats')}>
      <span className={classes('fileDiffStats__add')}>+{additions ?? 0}</span>
      <span className={classes('fileDiffStats__delete')}>-{deletions ?? 0}</span>
    </span>
  );
}

export function ActivityKeyValue({ label, children }: { label: string; children: ReactNode }) {
  const { classes } = useActivityLook();
  return (
    <div className={classes('keyValue')}>
      <span className={classes('keyValue__label')}>{label}</span>
      <div className={classes('keyValue__value')}>{children}</div>
    </div>
  );
}

export function JsonBlock({ value }: { value: unknown }) {
  const { classes } = useActivityLook();
  return <pre className={classes('jsonBlock')}>{formatJsonBlock(value)}</pre>;
}

export interface ActivityShellBlockProps {
  command: string;
  output?: string;
  status: ActivityStatus;
  label?: string;
  emptyOutput?: string;
  maxOutputLines?: number;
}

/**
 * Shows a command like a terminal session, with its output and a status line. The defaults apply
 * to undefined props only, so an empty `label` stays empty.
 */
export function ActivityShellBlock(props: ActivityShellBlockProps) {
  const { t, classes } = useActivityLook();
  const {
    status,
    label = t('shellBlock.label'),
    emptyOutput = t('shellBlock.emptyOutput'),
    maxOutputLines = DEFAULT_MAX_OUTPUT_LINES,
  } = props;
  const { copied, copy } = useCopy();
  const command = `$ ${props.command}`;
  // `||` rather than `??`, so that an empty preview, from missing or empty output, also gives way
  // to the placeholder.
  const output = cutOutputLines(props.output, maxOutputLines).preview || emptyOutput;
  // Worked out once, since the status line and the copied text both use it. The copy joins label,
  // command, displayed output and status, one below the other.
  const statusText = commandShellStatusText(status, t);
  return (
    <div className={classes('commandShellBlock')}>
      <div className={classes('commandShellBlock__label')}>{label}</div>
      <pre className={classes('commandShellBlock__command')}>{command}</pre>
      <pre className={classes('commandShellBlock__output')}>{output}</pre>
      <button
        type="button"
        className={classes('commandShellBlock__copy')}
        aria-label={t('aria.copyCommandOutput')}
        onClick={() => copy([label, command, output, statusText].join('\n'))}
      >
        {copied ? <CheckIcon /> : <CopyIcon />}
      </button>
      <div className={classes('commandShellBlock__status')} data-status={status}>
        {statusText}
      </div>
    </div>
  );
}
