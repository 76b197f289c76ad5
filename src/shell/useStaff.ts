import { useEffect, useEffectEvent, useReducer, useState } from 'react';
import { closeInAppAlert } from '../foundation/alerts/alertStore';
import { useNewestWins } from '../foundation/data/newestWins';
import type { PermissionMap } from '../foundation/session/permissions';
import {
  fetchMyPermissions,
  getUser,
  isLoggedIn,
  onSignedOut,
  onTokenEnded,
} from '../foundation/session/session';
import type { StaffUser } from '../foundation/session/staffRecord';
import { unfinishedUnder } from '../foundation/storage/unfinished';
import { startServices } from '../foundation/session/whileSignedIn';
import { appState } from '../platform/appState';
import { onNavigateRequest } from '../ringing/notificationEvents';
import { navigation, START } from './navigation';

/** "To return": the token ended in the middle of the work, which waits for the next sign-in. */
type Presence = 'unknown' | 'signed in' | 'to return' | 'signed out';

/** Whether somebody is signed in, what they may do and where in the app they are. */
export function useStaff() {
  const [presence, setPresence] = useState<Presence>('unknown');
  const [staffId, setStaffId] = useState('');
  const [hasEnded, setHasEnded] = useState(false);
  const [place, move] = useReducer(navigation, START);
  const reading = useNewestWins();

  const hold = ({ role, nav }: StaffUser, permissions: PermissionMap = {}): void =>
    move({
      type: 'rights changed',
      rights: { permissions, role, nav },
      isAtWork: unfinishedUnder('').length > 0,
    });

  /** What is held stays when the phone or the back office cannot say anything newer. */
  async function refresh(): Promise<void> {
    const isNewest = reading.ask();
    const stored = await getUser();
    if (!stored || !isNewest()) return;
    hold(stored, stored.permissions);
    const permissions = await fetchMyPermissions();
    const updated = await getUser();
    if (isNewest()) hold(updated ?? stored, permissions);
  }

  /** The stored record comes first: it says whose data the pages read and which of them are open. */
  async function enter(): Promise<void> {
    const stored = await getUser();
    const id = String(stored?.salesman_id ?? '');
    // Whoever takes over from somebody else does not stand where that person stood, nor answers what they were asked.
    if (id !== staffId) {
      move({ type: 'signed out' });
      // At a start there was nobody before, and what the app has to say of its last run is for whoever opens it.
      if (staffId) closeInAppAlert();
    }
    if (stored) hold(stored, stored.permissions);
    setStaffId(id);
    setHasEnded(false);
    setPresence('signed in');
  }

  const begin = useEffectEvent((isSignedIn: boolean) => (isSignedIn ? enter() : setPresence('signed out')));

  function leave(): void {
    reading.drop();
    move({ type: 'signed out' });
    setHasEnded(false);
    setPresence('signed out');
  }
  const hearSignOut = useEffectEvent(leave);

  const hearTokenEnd = useEffectEvent(() => {
    reading.drop();
    setHasEnded(true);
    setPresence((now) => (now === 'signed in' ? 'to return' : now));
  });

  useEffect(() => {
    const unsubscribe = [onSignedOut.add(() => hearSignOut()), onTokenEnded.add(() => hearTokenEnd())];
    void isLoggedIn()
      .catch(() => false)
      .then((isSignedIn) => begin(isSignedIn));
    return () => {
      for (const stop of unsubscribe) stop();
    };
  }, []);

  const refreshNow = useEffectEvent(() => void refresh().catch(() => {}));
  useEffect(() => {
    if (presence !== 'signed in') return undefined;
    // Heard from the start: the notification that opened the app is among the first things that the services tell.
    const ends = [
      onNavigateRequest.add((page, { tab }) => move({ type: 'asked for', page, tab })),
      startServices(),
      appState.subscribe((inFront) => inFront && refreshNow()),
    ];
    refreshNow();
    return () => ends.forEach((end) => end());
  }, [presence]);

  return {
    presence,
    staffId,
    /** The last sign-in ended by itself, maybe before this run: the person is to be told. */
    hasEnded,
    place,
    move,
    enter,
    leave,
  };
}
