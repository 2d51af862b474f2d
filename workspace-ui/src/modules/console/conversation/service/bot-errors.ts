/*
 * Keeps the conversation's own errors in one table, each with a fixed English message and a
 * translated text. Errors are created by code with the English message, and are turned into the
 * user's language only when they are about to be shown.
 */
import { isKxClientError, KxClientError } from '@workspace-ui/client/kx-client-error';
import { translate } from '@workspace-ui/i18n/translate';

const BOT_ERRORS = {
  BOT_INVALID_ATTACHMENT: {
    message: 'Upload images to an HTTPS or data URL before sending them to native HalvetBot',
    // A function and not a string, so the translation is looked up at the time of the call and
    // follows a later change of language.
    text: () =>
      translate(
        'console_chat_bot_invalid_attachment',
        '请将图片上传为 HTTPS 或 data 地址后再发送给原生 HalvetBot',
      ),
  },
  BOT_INVALID_EVENT: {
    message: 'Invalid HalvetBot stream event',
    text: () => translate('console_chat_bot_invalid_event', 'HalvetBot 返回了无效的流事件'),
  },
  BOT_STREAM_TRUNCATED: {
    message: 'HalvetBot stream ended before a terminal event',
    text: () => translate('console_chat_bot_stream_truncated', 'HalvetBot 流连接在完成前断开'),
  },
  BOT_INPUT_REJECTED: {
    message: 'HalvetBot did not accept the follow-up input',
    text: () => translate('console_chat_bot_input_rejected', 'HalvetBot 未接受追加输入，可重试'),
  },
  BOT_NO_ANSWER: {
    message: 'The server did not answer in time',
    text: () => translate('console_chat_bot_no_answer', '服务器未及时响应'),
  },
  BOT_MESSAGES_MISSING: {
    message: 'The server has lost some messages of this conversation',
    text: () => translate('console_chat_bot_messages_missing', '服务器上缺少此处的部分消息'),
  },
};

type BotErrorCode = keyof typeof BOT_ERRORS;

export const botError = (code: BotErrorCode): KxClientError =>
  new KxClientError({ code, message: BOT_ERRORS[code].message });

/** Returns the conversation's own errors in the current language, and any other error unchanged. */
export function localizeBotError(error: Error): Error {
  // `Object.hasOwn` keeps out codes that are merely inherited names, such as `toString`, for which
  // the lookup below would find no `text`.
  if (!isKxClientError(error) || !Object.hasOwn(BOT_ERRORS, error.code)) return error;
  const message = BOT_ERRORS[error.code as BotErrorCode].text();
  // The code stays the same, so callers can still test for it, and the English error remains as
  // the cause.
  return new KxClientError({ code: error.code, message, cause: error });
}
