/*
 * Fills the left end of the picker's footer with one of three things, chosen by mode. Modes that
 * take several items get a count that is announced as a status, the skill mode gets an add button,
 * and the remaining case gets a button for a new child directory. Either button shows only if the
 * host passes its handler, and is disabled while the picker is locked.
 */
import { PlusIcon } from '@renderer/components/icons/line-icons';
import { Button } from 'antd';
import { useTranslate } from '../../frame/text-contexts';
import { DisabledReason } from '../../widgets/disabled-reason';
import { isMultiMode } from '../selection/compile-picker-node';
import type { CompilePickerProps } from './compile-picker-props';

interface PickerFooterStartProps
  extends Pick<CompilePickerProps, 'mode' | 'canCreateDirectory' | 'onAddSkill' | 'onCreateDirectory'> {
  count: number;
  isLocked: boolean;
}

/** The left end of the footer: the number of chosen items, or a way to add one. */
export function PickerFooterStart(props: PickerFooterStartProps) {
  const { mode, count, isLocked, canCreateDirectory = true, onAddSkill, onCreateDirectory } = props;
  const { t } = useTranslate();
  if (isMultiMode(mode)) {
    return <span role="status">{t('compile_selected_source_count', { count }, '已选 {count} 个')}</span>;
  }
  if (mode === 'skill') {
    return (
      onAddSkill && (
        <Button icon={<PlusIcon size={14} />} disabled={isLocked} onClick={onAddSkill}>
          {t('halvetbot_compile_add_skill', {}, '添加 Skill')}
        </Button>
      )
    );
  }
  if (!onCreateDirectory) return null;
  const refusal = t('compile_create_directory_permission_hint', {}, '请选择具有编辑或管理权限的目录');
  // A lock disables the button without giving a reason; only `canCreateDirectory` being false adds
  // the explanation. Left undefined, that prop counts as true.
  return (
    <DisabledReason reason={canCreateDirectory ? undefined : refusal}>
      <Button
        icon={<PlusIcon size={14} />}
        disabled={isLocked || !canCreateDirectory}
        onClick={onCreateDirectory}
      >
        {t('compile_create_child_directory', {}, '新建子目录')}
      </Button>
    </DisabledReason>
  );
}
