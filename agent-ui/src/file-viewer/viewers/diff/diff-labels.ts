/**
 * Holds the texts of the diff view in two languages and hands out one flat table for a locale.
 * Each entry is a pair with English first and Chinese second, and `inLanguage` picks by that
 * position, so the order must be the same in every entry. Both tables are built once as the module
 * loads, and `diffLabels` only chooses between them. The keys `unified` and `split` must equal the
 * layout names, because the adapter looks up a layout's label by its value.
 */
const LABELS = {
  unified: ['Unified', '单栏'],
  split: ['Split', '双栏'],
  files: ['Changed files', '变更文件'],
  unnamed: ['Unnamed change', '未命名变更'],
  empty: ['This patch contains no changes.', '此补丁没有变更。'],
  added: ['Added', '新增'],
  deleted: ['Deleted', '删除'],
  renamed: ['Renamed', '重命名'],
  copied: ['Copied', '复制'],
  mode: ['Mode changed', '权限变化'],
  modified: ['Modified', '修改'],
  metadataDetails: ['File change details', '文件变更详情'],
  renamedOnly: ['File renamed', '文件已重命名'],
  copiedOnly: ['File copied', '文件已复制'],
  modeOnly: ['File mode changed', '文件模式已变更'],
  fileAdded: ['File added', '文件已新增'],
  fileDeleted: ['File deleted', '文件已删除'],
  emptyFileAdded: ['Empty file added', '已新增空文件'],
  emptyFileDeleted: ['Empty file deleted', '已删除空文件'],
  metadataOnly: ['File metadata changed', '文件元数据已变更'],
  noTextChanges: ['No text changes.', '没有文本内容变更。'],
  emptyFileDescription: [
    'This file is empty. There is no text content to display.',
    '此文件为空，没有可展示的文本内容。',
  ],
  fileContentsMissing: ['This patch does not include the file contents.', '补丁未提供此文件的内容。'],
  oldPath: ['Previous path', '原路径'],
  newPath: ['New path', '新路径'],
  filePath: ['File path', '文件路径'],
  fileMode: ['File mode', '文件模式'],
  invalid: [
    'This section could not be parsed. Its original patch text is shown.',
    '此片段无法解析，现展示补丁原文。',
  ],
  unsupported: ['This section is shown as patch source.', '此片段以补丁原文展示。'],
  binaryLabel: ['Binary', '二进制'],
  binary: [
    'Binary file change. This patch contains no line-by-line text diff; added/deleted line counts are unavailable.',
    '二进制文件变更，补丁中没有逐行文本差异，无法统计新增和删除行数。',
  ],
  combined: ['Combined diff. Its original patch text is shown.', '合并差异，现展示补丁原文。'],
  mail: ['This email encoding is shown as source.', '此邮件编码以原文展示。'],
  gap: ['This patch does not contain the omitted context.', '补丁未包含此处上下文。'],
  noNewline: ['No newline at end of file', '文件末尾没有换行符'],
  more: ['Show more changes', '显示更多变更'],
  previous: ['Previous changes', '显示之前变更'],
  skipped: ['Some changes are highlighted by whole line only.', '部分变更仅显示整行高亮。'],
  copyPath: ['Copy file path', '复制文件路径'],
  pathCopied: ['File path copied', '已复制文件路径'],
  copyPathFailed: ['Copy failed. Try again.', '复制失败，请重试'],
  loading: ['Preparing changes', '正在准备变更'],
  old: ['Old version', '旧版本'],
  new: ['New version', '新版本'],
  selectLine: ['Select line', '选择行'],
  raw: ['Original patch text', '补丁原文'],
  collapse: ['Collapse change block', '折叠变更块'],
  expand: ['Expand change block', '展开变更块'],
  summary: ['Parsed text changes', '已解析文本变更'],
  large: ['This large change block is shown as patch source.', '此变更块较大，以补丁原文展示。'],
} as const;

/**
 * Derived from the table, so a new entry extends the type, and removing one makes code that still
 * reads it fail to compile.
 */
export type DiffLabelKey = keyof typeof LABELS;
export type DiffLabels = Record<DiffLabelKey, string>;

/**
 * `Object.fromEntries` loses the key names in its type, hence the cast, which holds because each
 * key is copied. For column 1, `split: ['Split', '双栏']` becomes `split: '双栏'`.
 */
const inLanguage = (column: 0 | 1) =>
  Object.fromEntries(Object.entries(LABELS).map(([key, texts]) => [key, texts[column]])) as DiffLabels;

/**
 * Callers share these two objects and get the same reference for the same locale, so they must not
 * change them.
 */
const ENGLISH = inLanguage(0);
const CHINESE = inLanguage(1);

/**
 * Only the exact string `zh-CN` selects Chinese; `zh` and `zh-TW` get English.
 */
export const diffLabels = (locale: string): DiffLabels => (locale === 'zh-CN' ? CHINESE : ENGLISH);
