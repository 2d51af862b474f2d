/*
 * Builds the row of tool buttons from `items`, in the order given: a string picks a built-in tool,
 * an object is the caller's own tool, and `more` becomes a dropdown menu. The built-in tools are
 * put together on each render from the labels, the copy state and `reading`, so the caller drives
 * the reading state. A tool without a click handler is shown disabled. `time` appears even when
 * children replace the buttons.
 */
import './bubble-tools.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useCopy } from '@ui-base/copying/use-copy';
import { classNames } from '@ui-base/text/class-names';
import { type ComponentProps, type ReactNode, useState } from 'react';
import {
  BranchIcon,
  CheckIcon,
  CopyIcon,
  HookIcon,
  MoreIcon,
  SpeakerIcon,
  StopIcon,
  ThumbIcon,
} from '../chat-icons';

interface BubbleTool {
  key: string;
  label: string;
  icon: ReactNode;
  /**
   * Becomes `aria-pressed`. Left undefined, the attribute is absent and the button is not
   * announced as a toggle.
   */
  active?: boolean;
  disabled?: boolean;
  onClick?(): void;
}

/**
 * An entry has no handler of its own; a choice is reported to `onMoreSelect` by its `key`.
 */
interface BubbleMenuEntry {
  key: string;
  label: ReactNode;
  icon?: ReactNode;
  disabled?: boolean;
}

export interface BubbleToolsProps extends Omit<ComponentProps<'div'>, 'onCopy'> {
  items?: readonly ('copy' | 'feedback' | 'readAloud' | 'more' | BubbleTool)[];
  copyText?: string;
  reading?: boolean;
  /**
   * Replaces the two default entries. An empty array keeps the menu from opening.
   */
  moreItems?: readonly BubbleMenuEntry[];
  time?: ReactNode;
  labels?: Partial<typeof DEFAULT_LABELS>;
  disabled?: boolean;
  /**
   * Called once the copy attempt has settled, with false if the clipboard refused.
   */
  onCopy?(succeeded: boolean): void;
  onFeedback?(): void;
  onReadAloud?(): void;
  onMoreSelect?(key: string): void;
}

const DEFAULT_LABELS = {
  copy: '复制回复',
  copied: '已复制',
  copyFailed: '复制失败，请重试',
  feedback: '评价回复',
  readAloud: '朗读',
  stopReading: '停止朗读',
  more: '更多操作',
  branch: '分支到新聊天',
  hooks: '钩子统计信息',
};
const COPIED_MS = 1500;

/** The row of tool buttons under a message. Children replace the buttons. */
export function BubbleTools({
  items = ['copy', 'feedback', 'readAloud', 'more'],
  children,
  copyText,
  reading = false,
  moreItems,
  time,
  labels: ownLabels,
  disabled = false,
  className,
  onCopy,
  onFeedback,
  onReadAloud,
  onMoreSelect,
  ...root
}: BubbleToolsProps) {
  const block = useBlockClass('bubble-tools');
  // The caller's labels are spread last, so they win key by key and the rest keep their defaults.
  const labels = { ...DEFAULT_LABELS, ...ownLabels };
  const { copied, failed, copy } = useCopy(COPIED_MS);
  const entries: readonly BubbleMenuEntry[] = moreItems ?? [
    { key: 'branch', label: labels.branch, icon: <BranchIcon /> },
    { key: 'hooks', label: labels.hooks, icon: <HookIcon /> },
  ];
  // The menu may be open only while its button is really in the row, the tools are enabled and
  // there is something to list.
  const canOpen = children === undefined && items.includes('more') && !disabled && entries.length > 0;
  const [open, setOpen] = useState(false);
  // Setting state during render makes React render again at once, and the condition is false by
  // then, so it does not loop. Without this, `open` would stay true while the tools are disabled,
  // and the menu would reopen by itself when they are enabled again.
  if (open && !canOpen) setOpen(false);

  const copyLabel = failed ? labels.copyFailed : labels.copy;
  const builtIn: Record<string, Omit<BubbleTool, 'key'>> = {
    copy: {
      label: copied ? labels.copied : copyLabel,
      icon: copied ? <CheckIcon /> : <CopyIcon />,
      disabled: !copyText,
      // An empty `copyText` disables the button, so the fallback mainly satisfies the type. `then`
      // accepts an undefined `onCopy`.
      onClick: () => void copy(copyText ?? '').then(onCopy),
    },
    feedback: {
      label: labels.feedback,
      icon: (
        <span className={`${block}__feedback-icon`}>
          <ThumbIcon />
          <ThumbIcon />
        </span>
      ),
      onClick: onFeedback,
    },
    readAloud: {
      label: reading ? labels.stopReading : labels.readAloud,
      icon: reading ? <StopIcon /> : <SpeakerIcon />,
      active: reading,
      onClick: onReadAloud,
    },
  };
  // Without `onMoreSelect` the menu still opens, but its entries are disabled.
  const menu = (
    <Dropdown
      key="more"
      placement="top"
      alignment="start"
      className={`${block}__popup`}
      menuClassName={`${block}__menu`}
      disabled={!canOpen}
      open={open}
      onOpenChange={setOpen}
      trigger={
        <button type="button" className={`${block}__button`} aria-label={labels.more}>
          <MoreIcon />
        </button>
      }
    >
      {entries.map((entry) => (
        <DropdownItem
          key={entry.key}
          className={`${block}__menu-item`}
          disabled={entry.disabled || !onMoreSelect}
          onClick={() => onMoreSelect?.(entry.key)}
        >
          <span className={`${block}__menu-icon`} aria-hidden="true">
            {entry.icon}
          </span>
          {entry.label}
        </DropdownItem>
      ))}
    </Dropdown>
  );
  const buttons = items.map((item) => {
    if (item === 'more') return menu;
    // Brings both forms to a key and a tool: `'copy'` gives the built-in copy tool, and an object
    // with key `pin` gives `pin` and itself. A string with no built-in tool gives undefined, and
    // nothing is drawn for it.
    const [key, tool] = typeof item === 'string' ? [item, builtIn[item]] : [item.key, item];
    return (
      tool && (
        <Tooltip key={key} content={tool.label} placement="top" className={`${block}__tooltip`}>
          <button
            type="button"
            className={`${block}__button`}
            aria-label={tool.label}
            aria-pressed={tool.active}
            disabled={disabled || tool.disabled || !tool.onClick}
            onClick={() => tool.onClick?.()}
          >
            <span aria-hidden="true">{tool.icon}</span>
          </button>
        </Tooltip>
      )
    );
  });

  // Only undefined children let the buttons through, so passing null empties the row. A `time` of
  // 0 is still shown.
  return (
    <div {...root} className={classNames(block, open && `${block}--open`, className)}>
      {children === undefined ? buttons : children}
      {time !== undefined && time !== null && <span className={`${block}__time`}>{time}</span>}
    </div>
  );
}
