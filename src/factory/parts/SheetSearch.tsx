import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { centeredColumn } from '../../foundation/look/formStyles';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { SCREEN_X } from '../../foundation/look/tokens';

/** The search field above a sheet's list, as wide as the cards in the list. */
export const SheetSearch = (search: ComponentProps<typeof SearchInput>) => (
  <View style={styles.line}>
    <SearchInput {...search} />
  </View>
);

const styles = StyleSheet.create({
  line: {
    ...centeredColumn(840),
    paddingHorizontal: SCREEN_X,
    paddingTop: SCREEN_X,
  },
});
