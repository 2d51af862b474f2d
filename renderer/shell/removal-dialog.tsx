import { textIn } from '@renderer/language/pick-text';
import type { RemovalQuestion } from '@renderer/state/leave-guard';
import type { InterfaceLanguage } from '@shared/preferences';
import { Modal } from 'antd';

interface RemovalDialogProps extends RemovalQuestion {
  language: InterfaceLanguage;
}

/** Says that a connection's unsaved drafts are deleted with it. */
export function RemovalDialog({ draftCount, isInUse, language, answer }: RemovalDialogProps) {
  const text = textIn(language);
  return (
    <Modal
      open
      width={420}
      mask={{ closable: false }}
      title={text('删除连接和未保存的草稿？', 'Delete the connection and its unsaved drafts?')}
      okText={text('删除', 'Delete')}
      okButtonProps={{ danger: true }}
      cancelText={isInUse ? text('继续编辑', 'Keep editing') : text('取消', 'Cancel')}
      cancelButtonProps={{ autoFocus: true }}
      onOk={() => answer(true)}
      onCancel={() => answer(false)}
    >
      {text(
        `此连接有 ${draftCount} 份未保存的草稿，会一并删除。`,
        draftCount === 1
          ? 'This connection has an unsaved draft, which is deleted as well.'
          : `This connection has ${draftCount} unsaved drafts, which are deleted as well.`,
      )}
    </Modal>
  );
}
