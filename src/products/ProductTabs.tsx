import { Pressable, StyleSheet, View } from 'react-native';
import { TightText } from '../foundation/kit/TightText';
import { colors, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { productStyles } from './productStyles';

type Props<Key extends string> = {
  tabs: Record<Key, string>;
  value: Key;
  onChange: (key: Key) => void;
  /** Draws the selected tab as a filled button, for tabs in the middle of a page. */
  filled?: boolean;
};

/** Tabs for the parts of a product. They stay in one row on phones too. */
export const ProductTabs = <Key extends string>({ tabs, value, onChange, filled = false }: Props<Key>) => (
  <View style={styles.tabs} accessibilityRole="tablist">
    {(Object.keys(tabs) as Key[]).map((key) => (
      <Pressable
        key={key}
        accessibilityRole="tab"
        aria-selected={key === value}
        onPress={() => {
          haptics.selection();
          onChange(key);
        }}
        style={[
          styles.tab,
          !tabs[key].includes(' ') && styles.word,
          key === value && productStyles[filled ? 'detailTabBtnActive' : 'editorTabBtnActive'],
        ]}
      >
        <TightText
          numberOfLines={2}
          style={[
            styles.text,
            key === value && productStyles[filled ? 'detailTabTextActive' : 'editorTabTextActive'],
          ]}
        >
          {tabs[key]}
        </TightText>
      </Pressable>
    ))}
  </View>
);

const styles = StyleSheet.create({
  tabs: {
    flexDirection: 'row',
    paddingHorizontal: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  tab: { flexGrow: 1, flexShrink: 1, alignItems: 'center', justifyContent: 'center', minHeight: 44 },
  // Other tabs take two lines if there is too little room. A single word would be broken.
  word: { flexShrink: 0 },
  text: { textAlign: 'center', ...type.labelStrong, color: colors.textMuted },
});
