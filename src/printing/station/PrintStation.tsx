import { lazy, Suspense, useEffect } from 'react';
import { retryUntilAnswered } from '../../foundation/requests/retryUntilAnswered';
import { useUser } from '../../foundation/session/useUser';
import { loadStationSettings, useStationSettings } from './stationSettings';

/** Loaded only when needed, because few phones print slips. */
const SlipEngineHost = lazy(async () => {
  // In a browser this comes over the network, which may fail.
  const file = await retryUntilAnswered(() => import('./SlipEngineHost'));
  return { default: file.SlipEngineHost };
});

/** Prints the shop's slips if this phone has been set up for it. The shell mounts it once, outside all pages. */
export function PrintStation() {
  const user = useUser();
  const { settings } = useStationSettings();
  useEffect(() => void loadStationSettings(), []);
  if (!settings?.enabled) return null;
  return (
    <Suspense>
      <SlipEngineHost staffId={String(user?.salesman_id ?? 'x')} settings={settings} />
    </Suspense>
  );
}
