let owner = '';

/**
 * Staff id of the user whose drafts and open bills are in the app. It stays after the session has expired, until
 * another user signs in. Empty after signing out, and until it has been read from the phone's storage.
 */
export const workOwnerId = (): string => owner;

export function setWorkOwnerId(id: string): void {
  owner = id;
}

/**
 * Call this before a request. The returned function says whether the same user is still there when the answer arrives.
 */
export function createSameUserCheck(): () => boolean {
  const ownerAtStart = owner;
  return () => !ownerAtStart || ownerAtStart === owner;
}

let isLate = false;

/**
 * Whether the current code runs because an earlier user's request was answered only now. Its messages are not shown
 * to the user who is signed in.
 */
export const isHandlingLateAnswer = (): boolean => isLate;

/** Call this before a late answer is returned to the code that has requested it. */
export function noteLateAnswer(): void {
  isLate = true;
  setTimeout(() => (isLate = false));
}
