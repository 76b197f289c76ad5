import { useEffect, useState } from 'react';
import { getUser, onSignedIn } from './session';
import type { StaffUser } from './staffRecord';

/** Record of the signed-in user, read again after each sign-in. Null until it is loaded. */
export function useUser(): StaffUser | null {
  const [user, setUser] = useState<StaffUser | null>(null);
  useEffect(() => {
    const read = (): void => void getUser().then(setUser);
    read();
    return onSignedIn.add(read);
  }, []);
  return user;
}
