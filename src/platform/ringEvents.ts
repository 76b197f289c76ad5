import { DeviceEventEmitter } from 'react-native';
import type { PushNotice } from './pushes';

type Payload = PushNotice['data'] & { title?: string };

/**
 * Reports the pushes that the native ringing module has handled itself, until the returned function is called.
 */
export function listenToRings(hear: (push: Pick<PushNotice, 'title' | 'data'>) => void): () => void {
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
