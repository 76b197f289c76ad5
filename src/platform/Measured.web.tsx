import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance } from 'react-native';
import type { MeasuredProps } from './Measured';

const heightListeners = new WeakMap<object, (height: number) => void>();
const observer =
  typeof ResizeObserver === 'undefined'
    ? undefined
    : new ResizeObserver((changes) => {
        for (const { target, borderBoxSize } of changes)
          heightListeners.get(target)?.(borderBoxSize[0]!.blockSize);
      });

/**
 * Uses a ResizeObserver, because `onLayout` also reads positions, for which the browser lays out the whole page.
 * Unmounted views are no longer observed: they would report a height of 0.
 */
export function Measured({ ref, onHeight, ...props }: MeasuredProps) {
  const box = useRef<ViewInstance>(null);
  const report = useEffectEvent((height: number) => onHeight?.(height));
  const isObserved = !!onHeight;
  useLayoutEffect(() => {
    const element = box.current as unknown as Element;
    if (!isObserved || !observer) return undefined;
    heightListeners.set(element, (height) => report(height));
    observer.observe(element);
    return () => observer.unobserve(element);
  }, [isObserved]);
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
