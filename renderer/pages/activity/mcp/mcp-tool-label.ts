/**
 * Maps tool names to the Chinese labels on the tags of call cards. A name without an entry is
 * shown as it is.
 */
const LABELS: Readonly<Record<string, string>> = {
  quorindale_find: '语义检索记忆',
  quorindale_search: '关键词检索',
  quorindale_read: '读取记忆',
  quorindale_list: '浏览目录',
  quorindale_remember: '沉淀个人偏好',
  quorindale_write: '更新长期记忆',
  quorindale_add_resource: '归档资源',
  read_quorindale_session_context: '查阅历史归档',
  stay_silent: '保持沉默',
  send_message: '发送消息',
  reply_message: '回复消息',
  react_to_message: '表情回应',
  task_create: '派发后台任务',
  task_route: '路由任务输入',
  task_list: '查询任务列表',
  task_stop: '终止任务',
  list_chat_messages: '读取群聊上下文',
  list_thread_messages: '读取话题上下文',
  get_message_media: '读取消息附件',
  message_check: '拉取待处理收件箱',
};

/**
 * Checking for an own property matters for names such as 'toString', which a plain lookup would
 * find on the prototype and return as a function.
 */
export const mcpToolLabel = (toolName: string): string =>
  Object.hasOwn(LABELS, toolName) ? LABELS[toolName]! : toolName;
