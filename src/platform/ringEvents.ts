import { DeviceEventEmitter } from 'react-native';
import type { Notice } from './pushes';

type Payload = Notice['data'] & { title?: string };

/** Hears of the pushes that the native ringing layer has taken for itself, until the answered end. */
export function listenToRings(hear: (push: Pick<Notice, 'title' | 'data'>) => void): () => void {
  const subscriptions = [
    DeviceEventEmitter.addListener('kvrOrderRing', (payload?: Payload | null) =>
      hear({ title: payload?.title ?? null, data: payload ?? {} }),
    ),
    DeviceEventEmitter.addListener('kvrOrderRingStop', (payload?: Payload | null) =>
      hear({ title: null, data: payload ?? {} }),
    ),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
