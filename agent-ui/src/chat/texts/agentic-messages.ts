import { activityTimeline } from './activity-timeline-messages';
import { senderMessages } from './sender-messages';

/** The default texts of the chat components, by namespace. */
export const agenticMessages = {
  markdownStream: {
    copyTitle: 'Copy',
    copiedTitle: 'Copied',
    expandTitle: 'Expand',
    collapseTitle: 'Collapse',
    mermaidLoadingText: '正在渲染图表…',
    mermaidUpdatingText: '正在更新图表…',
    mermaidErrorText: '无法渲染图表',
    mermaidDiagramTitle: '图表',
    mermaidSourceTitle: '源码',
    mermaidZoomInTitle: '放大',
    mermaidZoomOutTitle: '缩小',
    mermaidZoomResetTitle: '重置缩放',
    mermaidDownloadTitle: '下载 PNG',
    mermaidCopyTitle: '复制源码',
    mermaidCopiedTitle: '已复制',
    mermaidDownloadErrorText: '图表下载失败',
    codeBarLoadingText: 'Running',
    codeBarExpandedFinishedText: 'Hide Detail',
    codeBarUnExpandFinishedText: 'Show Detail',
  },
  activityTimeline,
  conversationHistory: { searchPlaceholder: '搜索', loadingText: '加载中...' },
  media: { videoError: { description: '暂不支持预览' } },
  messageList: {
    emptyState: 'No messages yet.',
    loadingMessagesText: 'Loading messages...',
    aria: {
      loadingMessages: 'Loading messages',
      loadingHistory: 'Loading history',
      scrollToBottom: 'Scroll to bottom',
      messageNavigation: '消息导航',
      messageNumber: '第 {number} 条消息',
      noMessages: '暂无消息',
    },
  },
  ...senderMessages,
  thinkingStep: {
    titleDone: '已完成深度思考{durationSuffix}',
    titleDoneDuration: '（耗时{seconds}秒）',
    titleThinking: '思考中...',
  },
  webSearch: { sourcesCount: '{count}个来源' },
  promptSet: { defaultActionLabel: '体验同款' },
};
