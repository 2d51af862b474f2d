/** Loads the conversation mode, which is a large part of the interface, when it is first shown. */
export const loadConversation = async () => ({
  default: (await import('../conversation/conversation-view')).ConversationView,
});
