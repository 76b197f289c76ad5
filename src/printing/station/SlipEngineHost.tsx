import { useEffect, useState } from 'react';
import { usePolling } from '../../foundation/data/usePolling';
import { PrintPackHost } from '../PrintPackHost';
import { loadStationId, printDueSlips, slipEngine } from './slipJobs';
import type { StationSettings } from './stationSettings';

const TICK_MS = 5000;

type Props = { staffId: string; settings: StationSettings };

/** Prints the shop's slips while it is mounted and the app is in the foreground. */
export function SlipEngineHost({ staffId, settings }: Props) {
  const [station, setStation] = useState('');
  useEffect(() => void loadStationId(staffId).then(setStation), [staffId]);
  usePolling(() => printDueSlips(station, settings), TICK_MS, station !== '');
  return <PrintPackHost engine={slipEngine} />;
}
