/** Waits for a reading. A failure is null, so that no screen takes it for an empty list. No page calls it. */
export async function known<T>(reading: Promise<T>, name: string): Promise<T | null> {
  try {
    return await reading;
  } catch (error) {
    console.warn(`[Manufacturing] ${name} error:`, error);
    return null;
  }
}
