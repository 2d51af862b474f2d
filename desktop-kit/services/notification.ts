export interface SystemNotification {
  title: string;
  body: string;
}

export class SystemNotificationService {
  /** Never awaited: a notice that the system refuses is lost. */
  show(_notification: SystemNotification): void {}
}
