/** The real outcome of an installer that exited with status 0. */
export type ZeroExitVerdict =
  | { kind: 'ok' }
  /** The plug-in was installed, but the server or its API key could not be verified. */
  | { kind: 'credential-warning'; reason: string }
  | { kind: 'failed'; reason: string };

const MAX_REASON_LENGTH = 160;
const SHOWN_OUTPUT_LENGTH = 2000;

const ANSI_ESCAPE_RE = /\x1b\[[\d;]*[a-z]/gi;

const CREDENTIAL_WARNING_RE = anyOf([
  'Cannot reach ',
  'rejected the API key',
  'requires an API key',
  'server status check returned HTTP',
  '无法连接 ',
  '拒绝了该 API key',
  '需要 API key',
  '服务状态检查返回 HTTP',
]);

const SILENT_INSTALL_FAILURE_RE = anyOf([
  'plugin (?:is )?assembled but not installed',
  '插件已组装但未安装',
  '插件已组装但未通过 .+ 安装',
  'Could not install the .+ plugin through',
  'Could not register the local marketplace with',
  '未能通过 .+ 安装 .+ 插件',
  '未能向 .+ 注册本地 marketplace',
  '\\bnot found in PATH\\b',
  'PATH 中未找到',
  'plugin add/install returned non-zero',
  'not visible in plugin list',
  '未出现在插件列表',
  'extension files not found',
  '未找到扩展文件',
  'not found in profile',
  'not found in DeepSeek Harness Desktop',
  '未在 profile 中找到',
  '未在 DeepSeek Harness Desktop 中找到',
  'plugin not present in the composed profile',
  '合成后的 profile 中没有该插件',
]);

const NOT_DONE_HEADING_RE = /^(?:!!\s+)?(?:Not done:|未完成[:：])$/i;
const LINE_MARKER_RE = /^(?:!!|xx|==>|-)\s+/i;
const ERROR_LINE_RE = /^(?:xx\s|error:|错误[:：]|failed|node not found|node\.js\s+\d|未找到\s+node)/i;

/** The installer reports many failures only in its output: below a heading, or on lines with "!!". */
export function inspectInstallerZeroExitOutput(output: string): ZeroExitVerdict {
  const text = output.replace(ANSI_ESCAPE_RE, '');
  const lines = linesOf(text);
  const failures: string[] = [];
  const warnings: string[] = [];
  let isNotDone = false;
  for (const line of lines) {
    const bullet = isNotDone && /^-\s+(.+)/.exec(line)?.[1];
    if (bullet) {
      (CREDENTIAL_WARNING_RE.test(bullet) ? warnings : failures).push(bullet);
      continue;
    }
    isNotDone = NOT_DONE_HEADING_RE.test(line);
    const notice = /^!!\s+(.*)/.exec(line)?.[1];
    if (notice && SILENT_INSTALL_FAILURE_RE.test(notice)) failures.push(notice);
  }

  if (failures[0]) return { kind: 'failed', reason: truncateInstallerReason(failures[0]) };
  if (!warnings[0] && !CREDENTIAL_WARNING_RE.test(text)) return { kind: 'ok' };
  const reason =
    warnings[0] ??
    lines.find((line) => CREDENTIAL_WARNING_RE.test(line))?.replace(LINE_MARKER_RE, '') ??
    'Quorindale 服务连接或 API Key 校验未通过';
  return { kind: 'credential-warning', reason: truncateInstallerReason(reason) };
}

/** Returns the output line that best explains a failure. */
export function extractInstallerErrorSummary(output: string): string | undefined {
  const lines = linesOf(output.replace(ANSI_ESCAPE_RE, '')).filter(Boolean);
  const line = lines.findLast((each) => ERROR_LINE_RE.test(each)) ?? lines.at(-1) ?? '';
  const summary = line.replace(/^xx\s+/i, '').replace(/^error:\s*/i, '');
  return truncateInstallerReason(summary) || undefined;
}

/** Returns the tail of the output, for the log that the user can open. */
export function endOfOutput(output: string): string {
  return output.slice(-SHOWN_OUTPUT_LENGTH);
}

function truncateInstallerReason(text: string): string {
  const reason = text.trim();
  return reason.length > MAX_REASON_LENGTH ? `${reason.slice(0, MAX_REASON_LENGTH - 1)}…` : reason;
}

function linesOf(text: string): string[] {
  return text.split(/\r?\n/).map((line) => line.trim());
}

function anyOf(phrases: string[]): RegExp {
  return new RegExp(phrases.join('|'), 'i');
}
