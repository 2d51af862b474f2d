import { textFor } from '@desktop-kit/services/interface-language';
import type { SshExecResult } from './ssh-client';
import { explainSshFailure } from './ssh-failure';

export type RemoteJsonResult = { ok: true; data: unknown } | { ok: false; error: string };

/**
 * Precedes the response. Shell start-up files may print lines of their own before it. JSON has no raw line breaks,
 * so no text in a response can look like the mark.
 */
const ANSWER_MARK = '__KX_JSON__=';
const ANSWER = new RegExp(`(?:^|\\n)${ANSWER_MARK}([^\\n]*)`);

const COMMAND_NOT_FOUND = 127;

/** Replaces `open` for the program: reading a FIFO would wait for a writer. */
const OPEN_REGULAR_FILES = `def open(path, *args, _open=open, **options):
    import os
    if os.path.exists(path) and not os.path.isfile(path):
        raise OSError("Not a regular file: %s" % path)
    return _open(path, *args, **options)`;

/** Prepends `PAYLOAD` and the imports of `json` and `base64` to a script. */
export function pythonProgram(script: string, payload: Record<string, unknown> = {}): string {
  const encoded = Buffer.from(JSON.stringify(payload)).toString('base64');
  return `import base64, json
${OPEN_REGULAR_FILES}
print("\\n${ANSWER_MARK}", end="")
PAYLOAD = json.loads(base64.b64decode("${encoded}").decode("utf-8"))
${script}
`;
}

/** Parses the JSON document that a program prints. Parse errors go to `onMalformed`. */
export function readPythonResult(
  run: SshExecResult,
  onMalformed: (error: unknown) => void,
): RemoteJsonResult {
  if (run.code === COMMAND_NOT_FOUND) {
    return {
      ok: false,
      error: textFor(
        '远端没有可用的 Python 3，请先安装',
        'The remote machine has no Python 3. Install it first.',
      ),
    };
  }
  if (!run.ok) return { ok: false, error: explainSshFailure(run) || '远端执行失败' };
  const text = ANSWER.exec(run.stdout)?.[1]?.trim();
  if (!text) return { ok: false, error: '远端脚本未返回数据' };
  try {
    return { ok: true, data: JSON.parse(text) };
  } catch (error) {
    onMalformed(error);
    return { ok: false, error: '远端返回格式无效' };
  }
}
