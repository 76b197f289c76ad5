import { SideScroll, type SideScrollProps } from '../../platform/SideScroll';

/** A row of chips or tabs that scrolls sideways where it is longer than the screen. */
export const ScrollRow = ({ style, ...row }: SideScrollProps) => (
  <SideScroll
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={[{ flexGrow: 0 }, style]}
    {...row}
  />
);
