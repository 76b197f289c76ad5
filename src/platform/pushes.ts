import * as Notifications from 'expo-notifications';

/** A notification that the phone shows at some later time. */
export type ScheduledNotification = { id: string; data: Record<string, unknown> };

export const pushes = {
  async scheduled(): Promise<ScheduledNotification[]> {
    const all = await Notifications.getAllScheduledNotificationsAsync();
    return all.map(({ identifier, content }) => ({ id: identifier, data: content.data ?? {} }));
  },

  cancel: (id: string): Promise<void> => Notifications.cancelScheduledNotificationAsync(id),
};
