import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, SCREEN_X } from '../look/tokens';
import { SearchInput } from './SearchInput';

/** The search field below a page's header. */
export const SearchBand = (search: ComponentProps<typeof SearchInput>) => (
  <View style={styles.band}>
    <SearchInput {...search} />
  </View>
);

const styles = StyleSheet.create({
  band: { paddingHorizontal: SCREEN_X, paddingVertical: 10, backgroundColor: colors.surface },
});
