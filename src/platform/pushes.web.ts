import type { ScheduledNotification } from './pushes';

/** What waits for its time; tests put it in. */
export const scheduled = new Map<string, Record<string, unknown>>();

export const pushes = {
  scheduled: async (): Promise<ScheduledNotification[]> => [...scheduled].map(([id, data]) => ({ id, data })),

  cancel: async (id: string): Promise<void> => {
    scheduled.delete(id);
  },
};
