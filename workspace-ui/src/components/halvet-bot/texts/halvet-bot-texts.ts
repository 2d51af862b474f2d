/*
 * Supplies the bot's texts in the current language, with the host's overrides laid on top.
 * `halvetBotTexts` builds the full set through `translate`, with a key and a Chinese text for each
 * entry. `resolveBotTexts` merges the overrides into that set, and `useBotTexts` does this on each
 * render of a component and follows changes of the language. Components receive the finished
 * object and don't translate these entries themselves.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { uiLocale } from '@ui-base/language/ui-language';
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { type LocaleCopyOverrides, memoCopy, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * A function rather than a constant, because the language can change after the module has loaded.
 * Entries such as `textLimit` and `openReference` are translated without values, so the code that
 * shows them has to fill in {shown}, {total} or {uri}. Entries that are functions fill their
 * placeholders themselves.
 */
export const halvetBotTexts = memoCopy(() => ({
  activityRunning: translate('halvet_bot_activity_running', '执行中'),
  activityCompleted: translate('halvet_bot_activity_completed', '已执行'),
  toolInput: translate('halvet_bot_tool_input', '输入'),
  toolOutput: translate('halvet_bot_tool_output', '输出'),
  similarity: translate('halvet_bot_similarity', '相似度'),
  session: translate('halvet_bot_session', '会话'),
  locateSession: translate('halvet_bot_locate_session', '在文件目录定位会话'),
  sessionHistory: translate('halvet_bot_session_history', '历史会话'),
  sessionHistoryLoadFailed: translate('halvet_bot_session_history_load_failed', '历史会话加载失败'),
  sessionActions: translate('halvet_bot_session_actions', '会话操作'),
  newSession: translate('halvet_bot_new_session', '新建会话'),
  emptySessions: translate('halvet_bot_empty_sessions', '暂无历史会话'),
  renameSessionAction: translate('halvet_bot_rename_session_action', '重命名'),
  removeSessionAction: translate('halvet_bot_remove_session_action', '删除'),
  renameSession: translate('halvet_bot_rename_session', '重命名会话'),
  removeSession: translate('halvet_bot_remove_session', '删除会话'),
  sessionName: translate('halvet_bot_session_name', '会话名称'),
  requiredSessionName: translate('halvet_bot_required_session_name', '请输入会话名称'),
  saveSessionName: translate('halvet_bot_save_session_name', '保存'),
  cancelSessionAction: translate('halvet_bot_cancel_session_action', '取消'),
  confirmSessionRemoval: translate('halvet_bot_confirm_session_removal', '删除'),
  sessionRemovalNotice: translate('halvet_bot_session_removal_notice', '删除后无法恢复该会话。'),
  // Shown in the delete dialog above the general notice. It tells the user that a synced session
  // is uploaded again at the next sync, so deleting it here doesn't keep it away. `agent` may hold
  // several names, already joined by `ownerNotice`.
  agentSessionNotice: (agent: string) =>
    translate(
      'halvet_bot_agent_session_notice',
      '这是 {agent} 的会话，由其记忆插件或客户端同步而来。删除后它会显示为待同步，下次同步时会再次上传。',
      { agent },
    ),
  // The counterpart for a memory file, chosen by `isMemoryFile`. Both functions take the same
  // argument, so `ownerNotice` can use either in the same way.
  memoryFileSessionNotice: (agent: string) =>
    translate(
      'halvet_bot_memory_file_session_notice',
      '这是 {agent} 的记忆文件，由客户端同步而来。删除后它会显示为待同步，下次同步时会再次上传。',
      { agent },
    ),
  renameSessionFailed: translate('halvet_bot_rename_session_failed', '重命名会话失败。'),
  removeSessionFailed: translate('halvet_bot_remove_session_failed', '删除会话失败。'),
  loading: translate('halvet_bot_loading', '加载中…'),
  loadMore: translate('halvet_bot_load_more', '加载更多'),
  reference: translate('halvet_bot_reference', '引用文件或目录'),
  searchReferences: translate('halvet_bot_search_references', '搜索文件或目录'),
  emptyReferences: translate('halvet_bot_empty_references', '暂无匹配的文件或目录'),
  removeReference: translate('halvet_bot_remove_reference', '移除引用'),
  openReference: translate('halvet_bot_open_reference', '打开 {uri}'),
  expandReference: translate('halvet_bot_expand_reference', '展开 {name}'),
  collapseReference: translate('halvet_bot_collapse_reference', '收起 {name}'),
  welcomeTitle: translate('halvet_bot_welcome_title', '欢迎使用 HalvetBot'),
  welcomeDescription: translate(
    'halvet_bot_welcome_description',
    '连接你的资料、记忆与上下文，让每一份数据都成为可用的知识。',
  ),
  placeholder: translate('halvet_bot_placeholder', '可以基于目录进行问答'),
  send: translate('halvet_bot_send', '发送'),
  stop: translate('halvet_bot_stop', '停止'),
  attach: translate('halvet_bot_attach', '添加资源'),
  // The number is formatted at the call, by the locale in force then: 1000 reads '1,000' in en-US.
  // The placeholder receives this finished text, not the number.
  attachmentLimit: (limit: number) =>
    translate('halvet_bot_attachment_limit', '单次最多上传 {formattedLimit} 个附件', {
      formattedLimit: limit.toLocaleString(uiLocale()),
    }),
  removeAttachment: translate('halvet_bot_remove_attachment', '移除附件'),
  uploadingAttachment: translate('halvet_bot_uploading_attachment', '上传中…'),
  attachmentUploadFailed: translate('halvet_bot_attachment_upload_failed', '附件上传失败'),
  sendBlockedByAttachment: translate(
    'halvet_bot_send_blocked_by_attachment',
    '有附件上传失败，请先移除或重新上传后再发送',
  ),
  sendBlockedByUpload: translate('halvet_bot_send_blocked_by_upload', '附件正在上传，请等待完成后再发送'),
  stopped: translate('halvet_bot_stopped', '已停止'),
  unsaved: translate('halvet_bot_unsaved', '未保存'),
  textLimit: translate('halvet_bot_text_limit', '已显示前 {shown} 个字符，共 {total} 个'),
  copy: translate('halvet_bot_copy', '复制'),
  copied: translate('halvet_bot_copied', '已复制'),
  copySessionId: translate('halvet_bot_copy_session_id', '复制 Session ID'),
  sessionIdCopied: translate('halvet_bot_session_id_copied', 'Session ID 已复制'),
  copyMessage: translate('halvet_bot_copy_message', '复制消息'),
  messageCopied: translate('halvet_bot_message_copied', '消息已复制'),
  copyMessageDebug: translate('halvet_bot_copy_message_debug', '复制消息排查信息'),
  copySessionDebug: translate('halvet_bot_copy_session_debug', '复制会话排查信息'),
  debugCopied: translate('halvet_bot_debug_copied', '排查信息已复制'),
  debugCopyFailed: translate('halvet_bot_debug_copy_failed', '排查信息复制失败，请重试。'),
  reasoning: translate('halvet_bot_reasoning', '推理'),
  thinking: translate('halvet_bot_thinking', '思考中…'),
  tool: translate('halvet_bot_tool', '工具'),
  toolPending: translate('halvet_bot_tool_pending', '等待中'),
  toolRunning: translate('halvet_bot_tool_running', '正在调用'),
  toolCompleted: translate('halvet_bot_tool_completed', '已调用'),
  toolError: translate('halvet_bot_tool_error', '调用失败'),
  context: translate('halvet_bot_context', '上下文'),
  empty: translate('halvet_bot_empty', '开始对话'),
  retry: translate('halvet_bot_retry', '重试'),
  answerEnded: translate('halvet_bot_answer_ended', '回答已结束'),
  // Both arguments are strings, so the compiler can't catch a swap. The name comes first here,
  // although the Chinese text mentions the host first.
  showPicture: (name: string, host: string) =>
    translate('halvet_bot_show_picture', '显示来自 {host} 的图片：{name}', { name, host }),
  scrollToLatest: translate('halvet_bot_scroll_to_latest', '回到最新消息'),
  unavailable: translate('halvet_bot_unavailable', 'HalvetBot 暂不可用'),
}));

/**
 * Derived from the factory, so a new entry there becomes part of the type without a second edit,
 * and functions keep their parameters.
 */
export type BotTexts = ReturnType<typeof halvetBotTexts>;
export type BotTextOverrides = LocaleCopyOverrides<BotTexts>;

/** An override of `copy` or `copied` also applies to the more specific copy texts that have none. */
function resolveBotTexts(overrides?: BotTextOverrides): BotTexts {
  // Without overrides there is nothing to merge, and the result of the factory is returned
  // directly.
  if (!overrides) return halvetBotTexts();
  // With only `copy` set to 'Take', both `copyMessage` and `copySessionId` become 'Take'. If
  // `copySessionId` is also set to 'Take ID', it keeps that. The texts for copying debug details
  // don't follow `copy`.
  const { copy, copied } = overrides;
  // The spread has to come first. The four entries after it already take the specific override
  // into account, and placed before it they could be replaced by an explicit undefined. An entry
  // with neither a specific nor a general override stays undefined, and `mergeLocaleCopy` receives
  // it that way.
  return mergeLocaleCopy(halvetBotTexts(), {
    ...overrides,
    copyMessage: overrides.copyMessage ?? copy,
    copySessionId: overrides.copySessionId ?? copy,
    messageCopied: overrides.messageCopied ?? copied,
    sessionIdCopied: overrides.sessionIdCopied ?? copied,
  });
}

/** Returns the texts in the current language. The object keeps its identity until a text changes. */
export function useBotTexts(overrides?: BotTextOverrides): BotTexts {
  // Called for its subscription alone, as the result isn't used. Without it a component could keep
  // showing the old language until something else made it render.
  useTranslationRevision();
  // Merging can produce a new object on each render, even from equal overrides. The entries are
  // therefore compared one by one, and the earlier object is returned if they all match, so that
  // effects and memos that depend on the texts don't run again for nothing.
  return useShallowStable(resolveBotTexts(overrides));
}
