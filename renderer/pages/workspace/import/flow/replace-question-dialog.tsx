import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Modal } from 'antd';
import type { ReplaceQuestion } from './replace-question';

interface ReplaceQuestionDialogProps extends ReplaceQuestion {
  language: InterfaceLanguage;
}

/** Asks whether an import may replace what stands at its addresses. */
export function ReplaceQuestionDialog({ taken, target, language, answer }: ReplaceQuestionDialogProps) {
  const text = textIn(language);
  const count = taken.length;
  const title =
    count === 1
      ? text('目标目录已有同名内容', 'The target already has this name')
      : text(`目标目录已有 ${count} 个同名内容`, `The target already has ${count} of these names`);
  return (
    <Modal
      open
      width={420}
      className="kx-import"
      mask={{ closable: false }}
      title={title}
      footer={[
        <Button key="cancel" type="text" onClick={() => answer('cancel')}>
          {text('取消导入', 'Cancel import')}
        </Button>,
        <Button key="replace" danger onClick={() => answer('replace')}>
          {text('替换', 'Replace')}
        </Button>,
        <Button key="leaveOut" autoFocus type="primary" onClick={() => answer('leaveOut')}>
          {text('保留已有的', 'Keep existing')}
        </Button>,
      ]}
      onCancel={() => answer('cancel')}
    >
      <p className="kx-import__hint">{target}</p>
      <ul className="kx-import__names">
        {taken.map(({ id, name }) => (
          <li key={id}>{name}</li>
        ))}
      </ul>
    </Modal>
  );
}
