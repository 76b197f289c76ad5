/** Whose work the phone holds: it outlives their sign-in until somebody else comes. */
let owner = '';

/** Empty until the phone has said, and once somebody has signed out. */
export const ownerNow = (): string => owner;

export function setOwner(id: string): void {
  owner = id;
}

/** Taken before the back office is asked; tells by then whether the answer still reaches whoever wanted it. */
export function askerIsHere(): () => boolean {
  const asker = owner;
  return () => !asker || asker === owner;
}

let isLate = false;

/** What somebody is told at once upon an answer that came after they had left is for nobody. */
export const isForNobody = (): boolean => isLate;

export function noteLateAnswer(): void {
  isLate = true;
  setTimeout(() => (isLate = false));
}
