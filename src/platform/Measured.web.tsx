import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance } from 'react-native';
import type { MeasuredProps } from './Measured';

const heard = new WeakMap<object, (height: number) => void>();
const heights =
  typeof ResizeObserver === 'undefined'
    ? undefined
    : new ResizeObserver((changes) => {
        for (const { target, borderBoxSize } of changes) heard.get(target)?.(borderBoxSize[0]!.blockSize);
      });

/**
 * Hears its height from the browser: `onLayout` asks for places too, for which the whole page is laid out. What has
 * gone is listened to no longer, or it would say that it has no height.
 */
export function Measured({ ref, onHeight, ...props }: MeasuredProps) {
  const box = useRef<ViewInstance>(null);
  const hear = useEffectEvent((height: number) => onHeight?.(height));
  const isHeard = !!onHeight;
  useLayoutEffect(() => {
    const element = box.current as unknown as Element;
    if (!isHeard || !heights) return undefined;
    heard.set(element, (height) => hear(height));
    heights.observe(element);
    return () => heights.unobserve(element);
  }, [isHeard]);
  return (
    <View
      {...props}
      ref={(view: ViewInstance | null) => {
        box.current = view;
        ref?.(view);
      }}
    />
  );
}
