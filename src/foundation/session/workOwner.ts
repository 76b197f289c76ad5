/**
 * Staff id of the user whose drafts and open bills are in the app. It stays after the session has expired, until
 * another user signs in.
 */
let owner = '';

/** Empty until it was read from the phone's storage, and after signing out. */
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

/** True while code runs that handles an answer for a user who has left. Messages that it shows are then suppressed. */
export const isHandlingLateAnswer = (): boolean => isLate;

export function noteLateAnswer(): void {
  isLate = true;
  setTimeout(() => (isLate = false));
}
