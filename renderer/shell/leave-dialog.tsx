import { textIn } from '@renderer/language/pick-text';
import type { LeaveQuestion } from '@renderer/state/leave-guard';
import type { InterfaceLanguage } from '@shared/preferences';
import { Modal } from 'antd';

interface LeaveDialogProps extends LeaveQuestion {
  language: InterfaceLanguage;
}

/** Names everything that a step would end or delete, in one question. */
export function LeaveDialog({ language, answer, ...question }: LeaveDialogProps) {
  const { machineName, draftCount, cutsImport, losesText, losesMessages } = question;
  const text = textIn(language);
  const isRemoval = machineName !== undefined || draftCount > 0;
  const title = machineName
    ? text(`删除 ${machineName}？`, `Delete ${machineName}?`)
    : isRemoval
      ? text('删除连接和未保存的草稿？', 'Delete the connection and its unsaved drafts?')
      : losesMessages
        ? text('对话还没有保存，仍要离开？', "The conversation isn't saved yet. Leave anyway?")
        : text('中断正在进行的导入？', 'Interrupt the import?');
  const stay = losesText
    ? text('继续编辑', 'Keep editing')
    : cutsImport
      ? text('继续导入', 'Keep importing')
      : text('取消', 'Cancel');
  const leave = losesMessages ? text('仍要离开', 'Leave anyway') : text('中断并离开', 'Interrupt and leave');
  const consequences = [
    losesMessages &&
      text(
        '服务器暂时无法保存最新的消息。现在离开，这些消息会丢失。',
        "The server can't save the latest messages now. If you leave, they are lost.",
      ),
    machineName !== undefined &&
      text(
        '从该机器导入的连接及其 API Key 会一并删除。',
        'The connections that were imported from it are deleted as well, with their API keys.',
      ),
    draftCount > 0 &&
      text(
        `${draftCount} 份未保存的草稿会一并删除。`,
        draftCount === 1
          ? 'An unsaved draft is deleted as well.'
          : `${draftCount} unsaved drafts are deleted as well.`,
      ),
    cutsImport &&
      text(
        '还有内容没有送达服务器。现在离开，这些内容不会导入。',
        "Some of the import hasn't reached the server yet, and won't if you leave now.",
      ),
    losesText &&
      draftCount === 0 &&
      text('当前文件的未保存改动将丢失。', 'Unsaved changes to the open file will be lost.'),
  ];
  return (
    <Modal
      open
      width={420}
      mask={{ closable: false }}
      title={title}
      okText={isRemoval ? text('删除', 'Delete') : leave}
      okButtonProps={{ danger: true }}
      cancelText={stay}
      cancelButtonProps={{ autoFocus: true }}
      onOk={() => answer(true)}
      onCancel={() => answer(false)}
    >
      {consequences.map((consequence) => consequence && <p key={consequence}>{consequence}</p>)}
    </Modal>
  );
}
