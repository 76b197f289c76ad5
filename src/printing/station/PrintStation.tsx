import { lazy, Suspense, useEffect } from 'react';
import { untilAnswered } from '../../foundation/requests/untilAnswered';
import { useUser } from '../../foundation/session/useUser';
import { loadStationSettings, useStationSettings } from './stationSettings';

/** Few phones print slips; the others need none of it. */
const SlipEngineHost = lazy(async () => {
  // A browser fetches it over a line that may be lost.
  const file = await untilAnswered(() => import('./SlipEngineHost'));
  return { default: file.SlipEngineHost };
});

/** For the shell, above all pages. */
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
