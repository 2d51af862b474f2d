/*
 * Draws a command row and its details. Shell commands show a terminal block, and the others list
 * what they read, listed or searched. If such a list comes with an approval, the command, its
 * parsed actions, the decision buttons, the output and the exit code follow. The open state comes
 * from the context, and only the choice to see all output is kept here. Decisions leave through
 * the callbacks, and the item itself is never changed.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useState } from 'react';
import { ListIcon, ReadIcon, SearchIcon, TerminalIcon } from '../../chat-icons';
import { cutOutputLines } from '../activity-formats';
import { type CommandApproval, type CommandItem, isRunTypeCommand } from '../activity-item';
import { ActivityKeyValue, ActivityShellBlock } from '../activity-parts';
import type { ActivityRendererContext, ActivityViewProps } from '../activity-renderer';
import { activityActionLabel, commandActivityTitle, commandOperationLines } from '../activity-titles';
import { useActivityLook } from '../use-activity-look';
import { ItemDisclosure } from './item-disclosure';

const ICONS = {
  read: ReadIcon,
  listFiles: ListIcon,
  search: SearchIcon,
  run: TerminalIcon,
  unknown: TerminalIcon,
};

export function CommandActivity({ item, context }: ActivityViewProps<CommandItem>) {
  const { t, classes } = useActivityLook();
  const [showsAllOutput, setShowsAllOutput] = useState(false);
  // The first action decides the icon, and a command without actions counts as `run`. The last
  // fallback covers a type outside the table, which can arrive at run time despite the types.
  const Icon = ICONS[item.actions[0]?.type ?? 'run'] ?? TerminalIcon;
  // Three lines with a limit of two give two lines and an omitted count of 1. After the click the
  // limit is Infinity, so all three are shown, the count drops to 0 and the button goes away.
  const { preview, omittedLineCount } = cutOutputLines(
    item.output,
    showsAllOutput ? Infinity : context.maxOutputLines,
  );
  // Tests for null and undefined rather than truthiness, so an exit code of 0 is still shown.
  const field = (key: string, value: string | number | null | undefined) =>
    value !== undefined &&
    value !== null && (
      <ActivityKeyValue label={t(`keyValue.${key}`)}>
        <code className={classes('inlineCode')}>{value}</code>
      </ActivityKeyValue>
    );
  const operations = commandOperationLines(item.actions, t).map(({ label, value }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: actions have no ids and keep their order
    <div key={index} className={classes('operationLine')}>
      <span className={classes('operationLine__label')}>{label}</span>
      <span className={classes('operationLine__value')}>{value}</span>
    </div>
  ));

  // The shell block gets the full output and the limit and does its own cutting. The preview from
  // above serves the approval details, where the rest can be shown on request.
  return (
    <ItemDisclosure context={context} icon={<Icon />} title={commandActivityTitle(item, t)}>
      {isRunTypeCommand(item) ? (
        <ActivityShellBlock
          command={item.command}
          output={item.output}
          status={item.status}
          maxOutputLines={context.maxOutputLines}
        />
      ) : (
        <div className={classes('operationList')}>{operations}</div>
      )}
      {!isRunTypeCommand(item) && item.approval && (
        <>
          {field('command', item.command)}
          {field('cwd', item.cwd)}
          <ul className={classes('actionList')} aria-label={t('aria.parsedCommandActions')}>
            {item.actions.map((action, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: actions have no ids and keep their order
              <li key={index}>
                <span className={classes('actionPill')}>{activityActionLabel(action, t)}</span>
              </li>
            ))}
          </ul>
          <ApprovalBox approval={item.approval} context={context} />
          {preview && <pre className={classes('outputBlock')}>{preview}</pre>}
          {omittedLineCount > 0 && (
            <button type="button" className={classes('linkButton')} onClick={() => setShowsAllOutput(true)}>
              {t('output.showMore', { count: omittedLineCount })}
            </button>
          )}
          {field('exitCode', item.exitCode)}
        </>
      )}
    </ItemDisclosure>
  );
}

/**
 * Offers the decisions that the approval allows. The box keeps no state, so a click leaves it as
 * it is until the caller passes a changed item.
 */
function ApprovalBox({ approval, context }: { approval: CommandApproval; context: ActivityRendererContext }) {
  const { t, classes } = useActivityLook();
  const { item, callbacks, emit } = context;
  // The defaults apply only if a field is undefined. An empty `decisions` list is kept, and then
  // no button appears.
  const { reason = t('approval.defaultReason'), decisions = ['approve', 'approveForSession', 'deny'] } =
    approval;
  const approve = (scope: 'once' | 'session') => {
    // The named callback has to come before `emit`, as `onItemEvent` is promised to hear of an
    // action last. Approving item a for the session calls `onApproveCommand` with "a" and
    // "session", then emits "command.approve" with that scope.
    callbacks.onApproveCommand?.(item.id, scope);
    emit('command.approve', { scope });
  };
  const deny = () => {
    callbacks.onDenyCommand?.(item.id);
    // Sent without a payload, since a denial has no scope.
    emit('command.deny');
  };
  return (
    <div className={classes('approvalBox')}>
      <div className={classes('approvalBox__copy')}>{reason}</div>
      <div className={classes('approvalBox__actions')}>
        {decisions.includes('approve') && (
          <Button
            size="small"
            variant="primary"
            className={classes('button', 'button--primary')}
            onClick={() => approve('once')}
          >
            {t('approval.approveOnce')}
          </Button>
        )}
        {decisions.includes('approveForSession') && (
          <Button size="small" className={classes('button')} onClick={() => approve('session')}>
            {t('approval.approveSession')}
          </Button>
        )}
        {decisions.includes('deny') && (
          <Button size="small" className={classes('button', 'button--danger')} onClick={deny}>
            {t('approval.deny')}
          </Button>
        )}
      </div>
    </div>
  );
}
