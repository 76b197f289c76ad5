import type { ComponentProps } from 'react';
import { ScrollView } from 'react-native';

/** A row of chips or tabs that scrolls sideways where it is longer than the screen. */
export const ScrollRow = ({ style, ...row }: ComponentProps<typeof ScrollView>) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={[{ flexGrow: 0 }, style]}
    {...row}
  />
);
