/** Loads the conversation apart from the console, so that the command mode doesn't wait for it. */
export const loadConversation = async () => ({
  default: (await import('../conversation/conversation-view')).ConversationView,
});
