import { SideScroll, type SideScrollProps } from '../../platform/SideScroll';

/** A row of chips or tabs that scrolls sideways where it is longer than the screen. */
export const ScrollRow = ({ style, ...row }: SideScrollProps) => (
  <SideScroll
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    // Above a long list it would otherwise give way, down to nothing.
    style={[{ flexGrow: 0, flexShrink: 0 }, style]}
    {...row}
  />
);
