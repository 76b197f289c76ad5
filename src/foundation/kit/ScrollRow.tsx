import type { ComponentProps } from 'react';
import { ScrollView } from 'react-native';
import { OwnSwipes } from '../../platform/OwnSwipes';

/** A row of chips or tabs that scrolls sideways where it is longer than the screen. */
export const ScrollRow = ({ style, ...row }: ComponentProps<typeof ScrollView>) => (
  <OwnSwipes style={style}>
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0 }}
      {...row}
    />
  </OwnSwipes>
);
