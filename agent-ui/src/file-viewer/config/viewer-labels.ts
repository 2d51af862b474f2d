export type ViewerLocale = 'en-US' | 'zh-CN';
export type ViewerLabelKey = keyof typeof english;
export type ViewerTranslator = (key: ViewerLabelKey, parameters?: Record<string, unknown>) => string;

const english = {
  'confirm.cancel': 'Cancel',
  'confirm.message': '{name} is large. Preview may take longer.',
  'confirm.preview': 'Preview',
  'fallback.download': 'Download',
  'fallback.error': 'Preview failed.',
  'fallback.retry': 'Retry',
  'fallback.timeout': 'Preview took too long and was stopped. Download the original file to view it.',
  'fallback.cancelled': 'Preview cancelled. Retry the preview or download the original file.',
  'fallback.damaged': 'It is damaged, or not in the format that its name says.',
  'fallback.encrypted': 'It is protected by a password.',
  'fallback.tooLarge': 'Its content is too large to show here.',
  'fallback.unsupported': 'This file cannot be previewed inline.',
  'json.collapseString': 'Collapse string',
  'json.expandString': 'Expand string',
  'json.fold': 'Collapse',
  'json.nextRecord': 'Next record',
  'json.previousRecord': 'Previous record',
  'json.unfold': 'Expand',
  'loading.assessing': 'Assessing preview',
  'loading.estimated': 'estimated',
  'loading.loading': 'Loading preview',
  'loading.preparing': 'Preparing preview',
  'loading.resolving': 'Resolving file',
  'markdown.showImage': 'Show the picture from {host}: {name}',
  'media.selectionStart': 'Click the track to set a segment start and end',
  'media.selectionEnd': 'Click again to set the segment end',
  'preview.partial': 'Partial preview',
  'search.partial': 'Searching the displayed part only.',
  'search.tooMany': 'Too many results ({total}+). Narrow the query.',
  'text.partial': 'This is a partial preview.',
  'toolbar.download': 'Download',
  'toolbar.closeSearch': 'Close search',
  'toolbar.enterFullscreen': 'Enter fullscreen',
  'toolbar.exitFullscreen': 'Exit fullscreen',
  'toolbar.fitContainer': 'Fit page',
  'toolbar.fitWidth': 'Fit width',
  'toolbar.fullscreen': 'Fullscreen',
  'toolbar.next': 'Next',
  'toolbar.previous': 'Previous',
  'toolbar.resetZoom': 'Reset zoom',
  'toolbar.search': 'Search',
  'toolbar.selectionTool': 'Select',
  'toolbar.viewMode': 'View mode',
  'toolbar.viewPreview': 'Preview',
  'toolbar.viewReading': 'Reading',
  'toolbar.viewLayout': 'Layout',
  'toolbar.viewSource': 'Code',
  'toolbar.zoomIn': 'Zoom in',
  'toolbar.zoomOut': 'Zoom out',
  'toolbar.zoomPercentage': 'Zoom percentage',
};

const chinese: Record<ViewerLabelKey, string> = {
  'confirm.cancel': '取消',
  'confirm.message': '{name} 文件较大，预览可能需要更长时间。',
  'confirm.preview': '继续预览',
  'fallback.download': '下载',
  'fallback.error': '预览失败。',
  'fallback.retry': '重试',
  'fallback.timeout': '预览耗时过长，已停止处理，请下载原文件查看。',
  'fallback.cancelled': '预览已取消，可重试预览或下载原文件。',
  'fallback.damaged': '文件已损坏，或实际格式与文件名不符。',
  'fallback.encrypted': '文件受密码保护。',
  'fallback.tooLarge': '文件内容过大，超出预览上限。',
  'fallback.unsupported': '此文件无法内联预览。',
  'json.collapseString': '收起字符串',
  'json.expandString': '展开完整字符串',
  'json.fold': '收起',
  'json.nextRecord': '下一条记录',
  'json.previousRecord': '上一条记录',
  'json.unfold': '展开',
  'loading.assessing': '正在评估预览',
  'loading.estimated': '估算',
  'loading.loading': '正在加载预览',
  'loading.preparing': '正在准备预览',
  'loading.resolving': '正在解析文件',
  'markdown.showImage': '显示来自 {host} 的图片：{name}',
  'media.selectionStart': '点击轨道，选择片段的起点和终点',
  'media.selectionEnd': '再次点击轨道，确定片段终点',
  'preview.partial': '部分预览',
  'search.partial': '仅搜索当前展示部分。',
  'search.tooMany': '结果过多（{total}+），请缩小关键词。',
  'text.partial': '当前为部分预览。',
  'toolbar.download': '下载',
  'toolbar.closeSearch': '关闭搜索',
  'toolbar.enterFullscreen': '进入全屏',
  'toolbar.exitFullscreen': '退出全屏',
  'toolbar.fitContainer': '适应页面',
  'toolbar.fitWidth': '适应宽度',
  'toolbar.fullscreen': '全屏',
  'toolbar.next': '下一处',
  'toolbar.previous': '上一处',
  'toolbar.resetZoom': '重置缩放',
  'toolbar.search': '搜索',
  'toolbar.selectionTool': '选择',
  'toolbar.viewMode': '视图模式',
  'toolbar.viewPreview': '预览',
  'toolbar.viewReading': '阅读模式',
  'toolbar.viewLayout': '版式模式',
  'toolbar.viewSource': '代码',
  'toolbar.zoomIn': '放大',
  'toolbar.zoomOut': '缩小',
  'toolbar.zoomPercentage': '缩放比例',
};

const viewerLabels: Record<ViewerLocale, Record<ViewerLabelKey, string>> = {
  'en-US': english,
  'zh-CN': chinese,
};

export function normalizeViewerLocale(locale: string | undefined): ViewerLocale {
  return locale?.toLowerCase().startsWith('zh') ? 'zh-CN' : 'en-US';
}

export function platformViewerLocale(): ViewerLocale {
  return normalizeViewerLocale(navigator.languages[0] ?? navigator.language);
}

/** Returns the same function for the same language, so callers need not memoise it. */
export function viewerTranslator(locale: string | undefined): ViewerTranslator {
  return translators[normalizeViewerLocale(locale)];
}

const translators: Record<ViewerLocale, ViewerTranslator> = {
  'en-US': (key, parameters) => fillPlaceholders(viewerLabels['en-US'][key], parameters),
  'zh-CN': (key, parameters) => fillPlaceholders(viewerLabels['zh-CN'][key], parameters),
};

function fillPlaceholders(text: string, parameters: Record<string, unknown> = {}): string {
  return text.replace(/\{([^}]+)\}/g, (placeholder, name: string) => String(parameters[name] ?? placeholder));
}
