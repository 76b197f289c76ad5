import { useEffect, useState } from 'react';
import { getUser, onSignedIn } from './session';
import type { StaffUser } from './staffRecord';

/** The signed-in person's record. A page that was opened while nobody was signed in has it after the sign-in. */
export function useUser(): StaffUser | null {
  const [user, setUser] = useState<StaffUser | null>(null);
  useEffect(() => {
    const read = (): void => void getUser().then(setUser);
    read();
    return onSignedIn.add(read);
  }, []);
  return user;
}
