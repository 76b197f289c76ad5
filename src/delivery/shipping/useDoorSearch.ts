import { useRef, useState } from 'react';
import { showErrorAlert, showWarningAlert } from '../../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import type { GeoPosition } from '../../foundation/links/outsideLinks';
import { describeError } from '../../foundation/requests/failures';
import { netStatus } from '../../foundation/requests/netStatus';
import { usePolling } from '../../foundation/data/usePolling';
import { hasPin } from '../../places/orderPlace';
import { fetchNewLocation, type LocationWait, startLocationRequest } from '../../places/placesClient';
import { haptics } from '../../platform/haptics';
import { shipLocate, type ShipLocation } from './shippingClient';
import { clock } from '../../platform/clock';

export type LocationSource = 'whatsapp' | 'map' | 'link';

type Receiver = {
  phone: string;
  name: string;
  onLocated: (location: ShipLocation, source: LocationSource) => void;
};

const CHECK_MS = 5000;
/** After this time the customer is not expected to answer any more. */
const WAIT_MS = 600_000;

const NO_LOCATION = 'That link has no location in it.';

/**
 * Finds the exact location of a receiver's door: through WhatsApp, on the map, or from a link. Results that
 * come after the component was unmounted are ignored.
 */
export function useDoorSearch({ phone, name, onLocated }: Receiver) {
  const [busy, setBusy] = useState<LocationSource | null>(null);
  const searches = useLatestOnlyGuard();
  const waits = useLatestOnlyGuard();
  const [wait, setWait] = useState<{ question: LocationWait; since: number; isWanted: () => boolean } | null>(
    null,
  );

  /** Adds the address from the back office to known coordinates, and reports both. */
  async function reportWithAddress(
    point: GeoPosition & { address: string },
    source: LocationSource,
    isWanted: () => boolean,
  ): Promise<void> {
    const { lat, lng } = point;
    const nothing = { address: '', city: '', state: '', pincode: '' };
    const found = await shipLocate({ lat, lng }).catch(() => nothing);
    if (!isWanted()) return;
    haptics.success();
    onLocated({ ...found, address: found.address || point.address, lat, lng }, source);
  }

  async function ask(): Promise<void> {
    if (phone.length < 10) return showWarningAlert('Mobile needed', 'Enter the customer mobile first.');
    setBusy('whatsapp');
    const isWanted = waits.startRequest();
    const asked = await startLocationRequest({ phone, customer_name: name || 'Customer' });
    if (!isWanted()) return;
    setBusy(null);
    if (asked.success) setWait({ question: asked.wait, since: clock.now(), isWanted });
    else showErrorAlert('Not sent', asked.error || 'Could not send the WhatsApp request');
  }

  const isChecking = useRef(false);
  usePolling(
    async () => {
      if (!wait || isChecking.current) return;
      const { question, since, isWanted } = wait;
      isChecking.current = true;
      // The app does not check while it is in the background. So it checks once more after the time is over,
      // because the customer may have answered long ago.
      const isLate = clock.now() - since > WAIT_MS;
      const place = await fetchNewLocation(question);
      isChecking.current = false;
      if (!isWanted()) return;
      if (place) {
        setWait(null);
        await reportWithAddress(place, 'whatsapp', isWanted);
      } else if (isLate && netStatus.isOnline()) setWait(null);
    },
    CHECK_MS,
    wait !== null,
  );

  return {
    busy,
    isWaiting: wait !== null,
    ask,
    stopWaiting(): void {
      waits.drop();
      setWait(null);
    },
    async pick(point: GeoPosition & { address: string }): Promise<void> {
      setBusy('map');
      const isWanted = searches.startRequest();
      await reportWithAddress(point, 'map', isWanted);
      if (isWanted()) setBusy(null);
    },
    /** Cancels the search for a link's location. */
    cancelLinkSearch(): void {
      searches.drop();
      setBusy(null);
    },
    /** Looks up a link's location, and returns whether it has one. */
    async findLinkLocation(url: string): Promise<boolean> {
      setBusy('link');
      const isWanted = searches.startRequest();
      let problem = NO_LOCATION;
      const found = await shipLocate({ url }).catch((error: unknown) => {
        problem = describeError(error, NO_LOCATION);
        return null;
      });
      if (!isWanted()) return false;
      setBusy(null);
      if (found && hasPin(found)) {
        haptics.success();
        onLocated(found, 'link');
        return true;
      }
      showErrorAlert('No location', problem);
      return false;
    },
  };
}
