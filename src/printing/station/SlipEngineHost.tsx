import { useEffect, useState } from 'react';
import { usePolling } from '../../foundation/data/usePolling';
import { PackHost } from '../PackHost';
import { slipEngine, stationId, tick } from './slipJobs';
import type { StationSettings } from './stationSettings';

const TICK_MS = 5000;

type Props = { staffId: string; settings: StationSettings };

/** Prints the shop's slips while it is mounted and the app is in the foreground. */
export function SlipEngineHost({ staffId, settings }: Props) {
  const [station, setStation] = useState('');
  useEffect(() => void stationId(staffId).then(setStation), [staffId]);
  usePolling(() => tick(station, settings), TICK_MS, station !== '');
  return <PackHost engine={slipEngine} />;
}
