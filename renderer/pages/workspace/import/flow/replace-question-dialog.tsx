/*
 * Shows one open question as a modal listing the addresses, and passes the clicked choice to
 * `answer`. It keeps no state and doesn't close itself: the `answer` built in `askAboutPlace`
 * clears the shown question and settles the promise that the caller awaits.
 */
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { Button, Modal } from 'antd';
import type { OpenQuestion } from './replace-question';

/** Asks what to do about addresses at which something stands already. */
export function ReplaceQuestionDialog({ title, uris, choices, cancelLabel, answer }: OpenQuestion) {
  const cancel = () => answer('cancel');
  // Gets the focus and the primary style. For 'replace' and 'leaveOut' that is 'leaveOut', so
  // pressing Enter replaces nothing.
  const safest = choices.at(-1);
  return (
    <Modal
      open
      width={420}
      className="kx-import"
      mask={{ closable: false }}
      title={title}
      footer={[
        <Button key="cancel" type="text" onClick={cancel}>
          {cancelLabel}
        </Button>,
        ...choices.map((choice) => (
          <Button
            key={choice.answer}
            danger={choice.isDanger}
            autoFocus={choice === safest}
            type={choice === safest ? 'primary' : 'default'}
            onClick={() => answer(choice.answer)}
          >
            {choice.label}
          </Button>
        )),
      ]}
      onCancel={cancel}
    >
      <ul className="kx-import__names">
        {uris.map((uri) => (
          <li key={uri}>{displayHalvetUri(uri)}</li>
        ))}
      </ul>
    </Modal>
  );
}
