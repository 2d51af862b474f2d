/*
 * Shows the surfaces that float above a page: hints, popovers, menus and dialogs, alone and nested
 * in one another. `MoreMenu` and `FormDialog` are the shared pieces; they reappear inside a
 * popover, a box with other colours and a panel that can be hidden, and the form dialog contains
 * the menu in turn. Each dialog example owns its open state, and every button in a dialog's last
 * row does no more than close it.
 */
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { TimePicker } from '@workspace-ui/components/time-picker/time-picker';
import { CopyIcon, MoreIcon } from '@workspace-ui/icons/interface-icons';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { type Family, say } from '../family';

/**
 * `as const` keeps the four literal types. As plain strings the values would not fit a `placement`
 * that accepts just certain words.
 */
const PLACEMENTS = ['top', 'bottom', 'left', 'right'] as const;

/**
 * The first four differ only in their side and use the default trigger. The last one is opened by
 * a click.
 */
function Tooltips() {
  return (
    <>
      {PLACEMENTS.map((placement) => (
        <Tooltip
          key={placement}
          placement={placement}
          content={say('重新扫描本机会话', 'Scans the sessions here again')}
        >
          <Button>{placement}</Button>
        </Tooltip>
      ))}
      <Tooltip trigger="click" content={say('再次点击即可关闭', 'Another click closes it')}>
        <Button>click</Button>
      </Tooltip>
    </>
  );
}

function Popovers() {
  return (
    <>
      <Popover content={say('指针停留时显示', 'Shown while the pointer rests')} placement="bottom">
        <Button>hover</Button>
      </Popover>
      <Popover trigger="click" placement="bottom" content={<PopoverContent />}>
        <Button>click</Button>
      </Popover>
      <CopyButton />
    </>
  );
}

/** A menu in a dialog in a popover. */
function PopoverContent() {
  // Both children open a further surface from within the popover, so using them must not count as
  // leaving it.
  return (
    <div style={{ display: 'flex', gap: 8 }}>
      <MoreMenu />
      <FormDialog>{say('打开对话框', 'Open a dialog')}</FormDialog>
    </div>
  );
}

/**
 * The status of the copy chooses the text of the hint. While it is idle there is no feedback, and
 * the popover has just its label to show.
 */
function CopyButton() {
  const { copy, status } = useCopyFeedback();
  const feedback = {
    idle: undefined,
    copied: say('已复制', 'Copied'),
    failed: say('复制失败', 'Copy failed'),
  };
  // The callback given to `copy` reports success without touching the clipboard, so this example
  // follows the path of a successful copy.
  return (
    <PathCopyPopover label={say('复制路径', 'Copy path')} feedback={feedback[status]}>
      <Button variant="text" aria-label={say('复制路径', 'Copy path')} onClick={() => copy(() => true)}>
        <CopyIcon width={14} height={14} />
      </Button>
    </PathCopyPopover>
  );
}

function MoreMenu() {
  // The trigger of the inner menu is itself an item of the outer one. `closeOnClick={false}` is
  // needed because a click on it would otherwise close the outer menu, and the submenu with it.
  const nested = (
    <Dropdown
      placement="right"
      triggerMode="hover"
      trigger={<DropdownItem closeOnClick={false}>{say('导出', 'Export')}</DropdownItem>}
    >
      <DropdownItem>Markdown</DropdownItem>
      <DropdownItem>JSON</DropdownItem>
    </Dropdown>
  );
  // The entries cover a plain item, a disabled one and a submenu, with another plain item after
  // the submenu to move on to.
  return (
    <Dropdown
      alignment="start"
      trigger={
        <Button aria-label={say('更多', 'More')}>
          <MoreIcon />
        </Button>
      }
    >
      <DropdownItem>{say('重命名', 'Rename')}</DropdownItem>
      <DropdownItem disabled>{say('移动', 'Move')}</DropdownItem>
      {nested}
      <DropdownItem>{say('删除', 'Delete')}</DropdownItem>
    </Dropdown>
  );
}

function Menus() {
  // In the last menu both the dropdown and its button are disabled: one keeps the menu shut, the
  // other gives the button its look and state.
  return (
    <>
      <MoreMenu />
      <Dropdown alignment="start" triggerMode="hover" trigger={<Button>hover</Button>}>
        <DropdownItem>{say('第一项', 'First')}</DropdownItem>
        <DropdownItem>{say('第二项', 'Second')}</DropdownItem>
      </Dropdown>
      <Dropdown disabled trigger={<Button disabled>disabled</Button>}>
        <DropdownItem>{say('不可见', 'Never seen')}</DropdownItem>
      </Dropdown>
    </>
  );
}

/**
 * The children become the label of the opening button, not the content of the dialog. The open
 * state is local, so each use opens and closes by itself.
 */
function FormDialog({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  // Each field hands its control props to a function, which must spread them onto the input; they
  // carry the id that ties the input to its field. The menu in the last row opens from inside the
  // dialog.
  return (
    <>
      <Button onClick={() => setOpen(true)}>{children}</Button>
      <Dialog open={open} showTitle title={say('新建定时任务', 'New scheduled task')} onClose={close}>
        <FormField id="task-name" label={say('名称', 'Name')}>
          {(control) => <TextInput {...control} data-autofocus />}
        </FormField>
        <FormField id="task-day" label={say('日期', 'Day')}>
          {(control) => (
            <Select {...control} defaultValue={['1']}>
              <SelectOption value="1">{say('周一', 'Monday')}</SelectOption>
              <SelectOption value="2">{say('周二', 'Tuesday')}</SelectOption>
            </Select>
          )}
        </FormField>
        <FormField id="task-time" label={say('时间', 'Time')}>
          {(control) => <TimeOfTask {...control} />}
        </FormField>
        <div className="gallery-end">
          <MoreMenu />
          <Button variant="text" onClick={close}>
            {say('取消', 'Cancel')}
          </Button>
          <Button variant="primary" onClick={close}>
            {say('创建', 'Create')}
          </Button>
        </div>
      </Dialog>
    </>
  );
}

/**
 * A component of its own because the time needs a state hook, and the function given to
 * `FormField` is a plain callback, not a component.
 */
function TimeOfTask(control: { id: string }) {
  const [time, setTime] = useState('09:30');
  return (
    <TimePicker
      {...control}
      value={time}
      onChange={setTime}
      hourLabel={say('时', 'Hour')}
      minuteLabel={say('分', 'Minute')}
    />
  );
}

/**
 * Two dialogs with separate states: the shared form, and a narrower confirmation of 420 px that
 * holds only text and buttons.
 */
function Dialogs() {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <FormDialog>{say('表单', 'Form')}</FormDialog>
      <Button onClick={() => setOpen(true)}>{say('确认', 'Confirmation')}</Button>
      <Dialog
        open={open}
        showTitle
        style={{ width: 420 }}
        title={say('删除此文件？', 'Delete this file?')}
        onClose={close}
      >
        {say(
          'limits.yaml 将从团队知识库中移除，仍可恢复早先的版本。',
          'limits.yaml leaves the team library. Earlier versions can be restored.',
        )}
        <div className="gallery-end">
          <Button variant="text" onClick={close}>
            {say('取消', 'Cancel')}
          </Button>
          <Button variant="primary" onClick={close}>
            {say('删除', 'Delete')}
          </Button>
        </div>
      </Dialog>
    </>
  );
}

/** Overrides the colours, like a panel in another theme. */
const OTHER_COLORS = {
  '--kx-ui-color-raised': '#26324a',
  '--kx-ui-color-surface': '#1b2436',
  '--kx-ui-color-text-1': '#f2f5fb',
  '--kx-ui-color-text-3': '#a9b4c8',
  '--kx-ui-color-hover': '#ffffff14',
  '--kx-ui-color-inverse': '#f2d479',
  '--kx-ui-color-on-accent': '#1b1f2b',
} as CSSProperties;

function OtherColors() {
  // Custom properties are inherited through the DOM, so the button takes these colours from the
  // box. A menu or hint drawn elsewhere in the page would not get them by inheritance alone.
  return (
    <div className="gallery-box" style={{ ...OTHER_COLORS, display: 'flex', gap: 8 }}>
      <MoreMenu />
      <Tooltip content={say('带着面板的颜色', 'In the colours of its panel')}>
        <Button>{say('提示', 'Hint')}</Button>
      </Tooltip>
    </div>
  );
}

/**
 * Hides the panel without unmounting it, so the menu and the dialog keep their state. The scope
 * gets the same flag as the style, because `display: none` has no effect on a surface that is
 * drawn outside the box.
 */
function HiddenPanel() {
  const [active, setActive] = useState(true);
  // The delay leaves time to open the menu or the dialog before the panel disappears. The timer
  // uses the value of `active` from the click's render, so two clicks within 1.5 s set the same
  // value and switch the panel once, not twice.
  return (
    <>
      <Button onClick={() => setTimeout(() => setActive(!active), 1500)}>
        {active ? say('1.5 秒后隐藏', 'Hide in 1.5 s') : say('1.5 秒后显示', 'Show in 1.5 s')}
      </Button>
      <SurfaceActiveScope active={active}>
        <div className="gallery-box" style={{ display: active ? 'flex' : 'none', gap: 8 }}>
          <MoreMenu />
          <FormDialog>{say('表单', 'Form')}</FormDialog>
        </div>
      </SurfaceActiveScope>
    </>
  );
}

export default {
  title: 'Menus, hints, dialogs',
  examples: {
    Tooltip: Tooltips,
    'Popover and copy hint': Popovers,
    Dropdown: Menus,
    Dialog: Dialogs,
    'A panel with colours of its own': OtherColors,
    'A panel that is hidden': HiddenPanel,
  },
} satisfies Family;
