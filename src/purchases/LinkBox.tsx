import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { Pill } from '../foundation/kit/Pill';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, fonts } from '../foundation/tokens';
import { type LinkSuggestion, suggestionsFor } from './linkSuggestions';
import type { PurchaseInit, ScanCandidate } from './purchaseRecords';

type Props = {
  rawName: string;
  name: string;
  candidates: ScanCandidate[];
  init: PurchaseInit | null;
  onSuggestion: (suggestion: LinkSuggestion) => void;
  onSearch: () => void;
  onNewProduct: () => void;
};

/** Offers what a line of the bill may mean. */
export function LinkBox({ rawName, name, candidates, init, onSuggestion, onSearch, onNewProduct }: Props) {
  // A long bill shows at once, and its suggestions line by line.
  const searched = useDeferredValue(init, null);
  const found = suggestionsFor({ rawName, name, candidates }, searched);
  const isLooking = searched !== init;
  return (
    <View style={styles.box}>
      <Text style={styles.hint}>
        {found.length ? 'Did you mean' : isLooking ? 'Looking for it…' : 'No close match in the catalogue.'}
      </Text>
      <View style={styles.choices}>
        {found.map((suggestion) => (
          <Pill
            key={suggestion.product.id}
            text={[suggestion.product.name, suggestion.grade.name].filter(Boolean).join(' · ')}
            on={false}
            onPress={() => onSuggestion(suggestion)}
          />
        ))}
      </View>
      <View style={styles.choices}>
        <SoftButton icon="search" text="Search" onPress={onSearch} />
        <SoftButton icon="plus" text="New Product" onPress={onNewProduct} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: 8 },
  hint: { fontFamily: fonts.bodyMedium, fontSize: 12.5, color: colors.textSecondary },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
