import { createContext, use, useEffect, useRef, useState } from 'react';
import type { ScrollViewInstance, ViewInstance } from 'react-native';
import { SideScroll, type SideScrollProps } from '../../platform/SideScroll';
import { revealAcross } from './reveal';

const Row = createContext<((chosen: ViewInstance | null) => void) | null>(null);

/** Brings the chosen one of a row into sight. Its view takes the `ref`. */
export function useShownInRow(isChosen: boolean) {
  const part = useRef<ViewInstance>(null);
  const show = use(Row);
  useEffect(() => {
    if (isChosen) show?.(part.current);
  }, [isChosen, show]);
  return part;
}

/** A row of chips or tabs that scrolls sideways where it is longer than the screen. */
export function ScrollRow({ style, ref, children, ...row }: SideScrollProps) {
  const own = useRef<ScrollViewInstance>(null);
  const chosen = useRef<ViewInstance>(null);
  const isTouched = useRef(false);
  const [show] = useState(() => (part: ViewInstance | null) => {
    chosen.current = part;
    revealAcross(part, own.current, isTouched.current);
  });
  return (
    <SideScroll
      ref={ref ?? own}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      // Above a long list it would otherwise give way, down to nothing.
      style={[{ flexGrow: 0, flexShrink: 0 }, style]}
      onTouchStart={() => {
        isTouched.current = true;
      }}
      // Counts come later than the names before them. Whoever has touched the row looks for something else by then.
      onContentSizeChange={() => {
        if (!isTouched.current) show(chosen.current);
      }}
      {...row}
    >
      <Row value={show}>{children}</Row>
    </SideScroll>
  );
}
