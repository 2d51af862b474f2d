/*
 * Draws the line that names the picker's single choice, with an icon and a link to its path, or
 * says that nothing is chosen.
 */
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useTranslate } from '../../frame/text-contexts';
import { UriLink } from '../../widgets/uri-link';
import { PickerEntryIcon } from './picker-row-title';

interface PickerChoiceLineProps {
  isTarget: boolean;
  /**
   * The picker passes the first item of its value, so an empty selection arrives here as
   * undefined.
   */
  choice: CompilePickerNode | undefined;
  /**
   * Disables the link while the picker is disabled or checks the choice.
   */
  isLocked: boolean;
  onOpenUri?(uri: string): void;
}

/** Shows the chosen skill or target, which may be out of view in the tree. */
export function PickerChoiceLine({ isTarget, choice, isLocked, onOpenUri }: PickerChoiceLineProps) {
  const { t } = useTranslate();
  return (
    <p className="kx-compile-picker__choice">
      {isTarget
        ? t('compile_selected_target_directory', {}, '已选目标：')
        : t('halvetbot_compile_selected_skill', {}, '已选 skill：')}
      {choice ? (
        <span className="kx-compile-picker__tag">
          <PickerEntryIcon node={choice} />
          <UriLink uri={choice.path} isDisabled={isLocked} onOpen={onOpenUri} />
        </span>
      ) : (
        t('not_selected', {}, '未选择')
      )}
    </p>
  );
}
