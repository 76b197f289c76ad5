import { View, type ViewInstance } from 'react-native';
import type { MeasuredProps } from './Measured';

const heard = new WeakMap<object, (height: number) => void>();
const heights =
  typeof ResizeObserver === 'undefined'
    ? undefined
    : new ResizeObserver((changes) => {
        for (const { target, borderBoxSize } of changes) heard.get(target)?.(borderBoxSize[0]!.blockSize);
      });

/** Hears its height from the browser: `onLayout` asks for places too, for which the whole page is laid out. */
export const Measured = ({ ref, onHeight, ...props }: MeasuredProps) => (
  <View
    {...props}
    ref={(view: ViewInstance | null) => {
      ref?.(view);
      if (!view || !onHeight || !heights) return undefined;
      const box = view as unknown as Element;
      heard.set(box, onHeight);
      heights.observe(box);
      return () => {
        ref?.(null);
        heights.unobserve(box);
      };
    }}
  />
);
