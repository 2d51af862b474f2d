/*
 * Draws a row's details link and a "more" menu that holds a single item. That item either switches
 * automatic updates or opens the schedule, depending on the row and on the callbacks supplied. The
 * parent holds the menu's open state, and this cell only asks for changes to it, on hover, focus,
 * click or dismissal.
 */
import { MoreIcon, PauseIcon, RefreshIcon } from '@renderer/components/icons/line-icons';
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Button } from 'antd';
import { useRef } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { LinkButton } from '../widgets/link-button';
import type { CompileTaskRow } from './compile-task-row';

interface CompileTaskActionsCellProps {
  row: CompileTaskRow;
  isMenuOpen: boolean;
  /** Opens the menu as soon as its button has the focus, without a key press. */
  opensOnFocus: boolean;
  onMenuOpenChange(isOpen: boolean): void;
  onOpenTask?(row: CompileTaskRow): void;
  /**
   * Receives the row as it is now, so the handler has to work out from `autoUpdate` which way to
   * switch.
   */
  onSwitchAutoUpdate?(row: CompileTaskRow): void;
  onOpenSchedule?(row: CompileTaskRow): void;
}

export function CompileTaskActionsCell({
  row,
  isMenuOpen,
  opensOnFocus,
  onMenuOpenChange,
  onOpenTask,
  onSwitchAutoUpdate,
  onOpenSchedule,
}: CompileTaskActionsCellProps) {
  const { t } = useTranslate();
  // A row with `autoUpdate` false and `hasSchedule` true is offered a restart. With both false
  // there is nothing to switch, and the item opens the schedule instead.
  const offersSwitch = onSwitchAutoUpdate !== undefined && (row.autoUpdate || row.hasSchedule);
  // If this is undefined, the menu and its button are left out.
  const onChoose = offersSwitch ? onSwitchAutoUpdate : onOpenSchedule;

  // Hovering has already opened the menu when a click arrives, and that click must not close it again.
  const isMouseClick = useRef(false);
  // With the menu open by hover, a mouse click asks for false, but the flag turns that into true.
  // The flag is then cleared, so it affects one request only and the next one to close goes
  // through.
  const changeMenu = (isOpen: boolean) => {
    onMenuOpenChange(isOpen || isMouseClick.current);
    isMouseClick.current = false;
  };

  // Has to come after the hooks, which React needs to run in the same order on each render.
  if (row.isForeign) return null;
  return (
    <div className="kx-compile-list__actions">
      {onOpenTask && (
        <LinkButton onClick={() => onOpenTask(row)}>{t('compile_task_list_details', {}, '详情')}</LinkButton>
      )}
      {onChoose && (
        <Dropdown
          triggerMode="hover"
          open={isMenuOpen}
          onOpenChange={changeMenu}
          trigger={
            <Button
              size="small"
              type="text"
              icon={<MoreIcon size={14} />}
              aria-label={t('compile_task_list_more', { name: row.name }, '{name} 的更多操作')}
              onFocus={() => opensOnFocus && onMenuOpenChange(true)}
              onClick={({ detail }) => {
                // `detail` counts mouse clicks and is 0 when Enter or Space triggers the click, so
                // the keyboard can still close the menu.
                isMouseClick.current = detail > 0;
              }}
            />
          }
        >
          <DropdownItem
            className={offersSwitch && row.autoUpdate ? 'kx-compile-list__stop' : undefined}
            onClick={() => onChoose(row)}
            // Tab returns to the menu's button instead of moving past it.
            onKeyDown={(event) => event.key === 'Tab' && event.preventDefault()}
          >
            {offersSwitch ? (
              <AutoUpdateMenuLabel autoUpdate={row.autoUpdate} />
            ) : (
              t('scheduled_update', {}, '定时更新')
            )}
          </DropdownItem>
        </Dropdown>
      )}
    </div>
  );
}

/**
 * The icon and the text name what choosing the item will do, not the present state: a row that
 * updates automatically shows the pause icon.
 */
function AutoUpdateMenuLabel({ autoUpdate }: { autoUpdate: boolean }) {
  const { t } = useTranslate();
  return (
    <>
      {autoUpdate ? <PauseIcon size={14} /> : <RefreshIcon size={14} />}
      {autoUpdate
        ? t('compile_stop_auto_update', {}, '关闭自动更新')
        : t('compile_restart_auto_update', {}, '重启自动更新')}
    </>
  );
}
