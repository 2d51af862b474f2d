import type { SshExecResult } from './ssh-client';

export type RemoteJsonResult = { ok: true; data: unknown } | { ok: false; error: string };

/** Reads the program from standard input, so that nothing of it passes through a shell. */
export const PYTHON_COMMAND = 'python3 -';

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
PAYLOAD = json.loads(base64.b64decode("${encoded}").decode("utf-8"))
${script}
`;
}

/** Parses the JSON document that a program prints. Parse errors go to `onMalformed`. */
export function readPythonAnswer(
  run: SshExecResult,
  onMalformed: (error: unknown) => void,
): RemoteJsonResult {
  if (!run.ok) return { ok: false, error: run.error || run.stderr.trim() || '远端执行失败' };
  const text = run.stdout.trim();
  if (!text) return { ok: false, error: '远端脚本未返回数据' };
  try {
    return { ok: true, data: JSON.parse(text) };
  } catch (error) {
    onMalformed(error);
    return { ok: false, error: '远端返回格式无效' };
  }
}
