/**
 * Resolves to null if loading fails, so that a failure is not taken for an empty list. Only used by functions that
 * no page calls.
 */
export async function nullOnFailure<T>(loading: Promise<T>, name: string): Promise<T | null> {
  try {
    return await loading;
  } catch (error) {
    console.warn(`[Manufacturing] ${name} error:`, error);
    return null;
  }
}
