import { textIn } from '@renderer/language/pick-text';
import type { InterruptionQuestion } from '@renderer/state/leave-guard';
import type { InterfaceLanguage } from '@shared/preferences';
import { Modal } from 'antd';

interface InterruptionDialogProps extends InterruptionQuestion {
  language: InterfaceLanguage;
}

/** Says that an import under way ends with the connection. */
export function InterruptionDialog({ language, answer }: InterruptionDialogProps) {
  const text = textIn(language);
  return (
    <Modal
      open
      width={420}
      mask={{ closable: false }}
      title={text('中断正在进行的导入？', 'Interrupt the import?')}
      okText={text('中断并离开', 'Interrupt and leave')}
      okButtonProps={{ danger: true }}
      cancelText={text('继续导入', 'Keep importing')}
      cancelButtonProps={{ autoFocus: true }}
      onOk={() => answer(true)}
      onCancel={() => answer(false)}
    >
      {text(
        '还有内容没有送达服务器。现在离开，这些内容不会导入。',
        "Some of it hasn't reached the server yet, and won't be imported if you leave now.",
      )}
    </Modal>
  );
}
