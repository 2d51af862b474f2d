export const primitivesTexts = {
  primitives_notification_close: 'Close notification',
  primitives_notification_region: 'Notifications',
};
