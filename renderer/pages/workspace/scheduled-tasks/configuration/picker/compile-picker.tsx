/*
 * Assembles the picker's dialog from hooks and smaller parts. The selection hook keeps the working
 * choice and derives from it the value to confirm, the rows are built from the tree and that
 * choice, and the confirm hook takes the value when the button is clicked. A running check locks
 * the search field, the tree and the choice, but leaves cancelling possible. Tree and query belong
 * to the host, which also has to unmount the dialog when `onCancel` is called.
 */
import './compile-picker.css';
import { SearchIcon } from '@renderer/components/icons/line-icons';
import { classNames } from '@ui-base/text/class-names';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { Button, Input } from 'antd';
import { useRef } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { isMultiMode } from '../selection/compile-picker-node';
import type { CompilePickerProps } from './compile-picker-props';
import { PickerChoiceLine } from './picker-choice-line';
import { PickerFooterStart } from './picker-footer-start';
import { PickerNotices, PolicyHint } from './picker-notices';
import { PickerResults } from './picker-results';
import { buildPickerNodes } from './picker-rows';
import { pickerTexts } from './picker-texts';
import { SelectionAwareTree, type TreeHandle } from './selection-aware-tree';
import { useConfirmSelection } from './use-confirm-selection';
import { usePickerSelection } from './use-picker-selection';
import { useRevealSelection } from './use-reveal-selection';

/** The dialog that chooses entries of the server's tree. It is open for as long as it is mounted. */
export function CompilePicker(props: CompilePickerProps) {
  const { mode, tree, title, query, disabled = false, preserveUnverifiedSources = false, onCancel } = props;
  const { t } = useTranslate();
  // Filled by the tree below and read by `useRevealSelection`, which needs a handle on the
  // rendered tree.
  const view = useRef<TreeHandle>(null);
  // Has to come before the selection hook, which needs `clearError` and a lock that depends on
  // `isChecking`.
  const check = useConfirmSelection(props);
  const isLocked = disabled || check.isChecking;
  // Falls back to `disabled` and not to `isLocked`, or a running check would also lock the way
  // out. An explicit false wins: the form sends `disabled` true and `cancelDisabled` false while
  // it saves a skill, so that save can be left.
  const isCancelLocked = props.cancelDisabled ?? disabled;
  const selection = usePickerSelection(props, isLocked, check.clearError);
  // The tree and its rows use `working`, whereas the count, the choice line and the confirmation
  // use `value`. Don't exchange them.
  const { initial, working, value, access, blocked, canConfirm } = selection;
  const rows = buildPickerNodes({ mode, tree, initial, working, preserveUnverifiedSources });
  const stopRevealing = useRevealSelection({ tree, initial, isPaused: isLocked, rows, view });

  const texts = pickerTexts(mode, t);
  // The check's own error goes before the host's. This needs `||` and not `??`, since an empty
  // string stands for no error: "" from the check lets the host's message through.
  const error = check.error || props.error;
  // Built apart from the footer so that `renderConfirmButton` can wrap it, as the form does to ask
  // about changed sources. Without that prop, or if it returns null, the footer shows the plain
  // button. The click passes `unchanged` along, which lets the form skip its question.
  const confirmButton = (
    <Button
      type="primary"
      loading={check.isChecking}
      // A button that spins ignores clicks, and unlike a disabled one it keeps the focus.
      disabled={!check.isChecking && (disabled || blocked)}
      onClick={() => check.confirm(value, selection.unchanged)}
    >
      {t('confirm', {}, '确定')}
    </Button>
  );

  // A locked cancel passes no `onClose`, so closing the dialog has nothing to call. Skill and
  // target are single choices and get a line that shows `value[0]`. Team standards don't count as
  // loading once something is chosen: with two entries in `working`, `isLoading` is false even
  // while the tree loads, so the chosen rows needn't wait for it.
  return (
    <Dialog
      open
      showTitle
      title={title ?? texts.title}
      className={classNames(
        'kx-compile-picker',
        props.isTeamTask && mode === 'sources' && 'kx-compile-picker--team',
      )}
      closeLabel={t('close', {}, '关闭')}
      onClose={isCancelLocked ? undefined : onCancel}
    >
      <PickerNotices selection={selection} isLocked={isLocked} />
      {!isMultiMode(mode) && (
        <PickerChoiceLine
          isTarget={mode === 'target'}
          choice={value[0]}
          isLocked={isLocked}
          onOpenUri={props.onOpenUri}
        />
      )}
      <Input
        data-autofocus
        allowClear
        aria-label={texts.search}
        placeholder={texts.search}
        prefix={<SearchIcon size={14} />}
        disabled={isLocked}
        value={query}
        onChange={(event) => props.onQueryChange(event.target.value)}
      />
      <PickerResults
        tree={tree}
        isLoading={tree.isLoading && !(mode === 'teamStandards' && working.length > 0)}
        hasRows={rows.length > 0}
      >
        <SelectionAwareTree
          ref={view}
          mode={mode}
          label={title ?? texts.tree}
          rows={rows}
          expandedPaths={tree.expandedPaths}
          selection={working}
          isLocked={isLocked}
          onToggle={selection.toggle}
          onLoadMore={tree.loadMore}
          onExpand={(paths) => {
            // Expanding a directory by hand ends the automatic reveal of the initial selection,
            // before the tree's expanded paths change.
            stopRevealing();
            tree.expand(paths);
          }}
        />
      </PickerResults>
      {access?.showPolicyHint && <PolicyHint access={access} href={props.sourcePolicyHref} />}
      {error && (
        <p className="kx-compile-picker__line" role="alert" data-failed>
          {error}
        </p>
      )}
      <footer className="kx-compile-picker__footer">
        <PickerFooterStart
          mode={mode}
          count={value.length}
          isLocked={isLocked}
          canCreateDirectory={props.canCreateDirectory}
          onAddSkill={props.onAddSkill}
          onCreateDirectory={props.onCreateDirectory}
        />
        <div className="kx-compile-picker__buttons">
          <Button type="text" disabled={isCancelLocked} onClick={onCancel}>
            {check.isChecking ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
          </Button>
          {props.renderConfirmButton?.(confirmButton, { blocked, canConfirm }) ?? confirmButton}
        </div>
      </footer>
    </Dialog>
  );
}
