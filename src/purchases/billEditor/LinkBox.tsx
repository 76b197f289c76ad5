import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { Pill } from '../../foundation/kit/Pill';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, type } from '../../foundation/look/tokens';
import type { ScanCandidate } from '../billPhoto/scanReplies';
import type { PurchaseInit } from '../purchaseRecords';
import { type LinkSuggestion, suggestionsFor } from '../search/linkSuggestions';

type Props = {
  rawName: string;
  name: string;
  candidates: ScanCandidate[];
  init: PurchaseInit | null;
  onLink: (suggestion: LinkSuggestion) => void;
  onSearch: () => void;
  onNewProduct: () => void;
};

/** Suggests products for a line that is not linked yet. */
export function LinkBox({ rawName, name, candidates, init, onLink, onSearch, onNewProduct }: Props) {
  // Show a long bill at once, and search the suggestions afterwards.
  const searched = useDeferredValue(init, null);
  const found = suggestionsFor({ rawName, name, candidates }, searched);
  return (
    <View style={styles.box}>
      <Offers found={found} isLooking={searched !== init} onLink={onLink} />
      <View style={styles.choices}>
        <SoftButton icon="search" text="Search" onPress={onSearch} />
        <SoftButton icon="plus" text="New Product" onPress={onNewProduct} />
      </View>
    </View>
  );
}

type OffersProps = Pick<Props, 'onLink'> & { found: LinkSuggestion[]; isLooking: boolean };

/** Not inlined in `LinkBox`, where React Compiler would repeat the slow search whenever `onLink` changes. */
const Offers = ({ found, isLooking, onLink }: OffersProps) => (
  <>
    <Text style={styles.hint}>
      {found.length ? 'Did you mean' : isLooking ? 'Looking for it…' : 'No close match in the catalogue.'}
    </Text>
    <View style={styles.choices}>
      {found.map((suggestion) => (
        <Pill
          key={suggestion.product.id}
          text={joinWithDots(suggestion.product.name, suggestion.grade.name)}
          on={false}
          onPress={() => onLink(suggestion)}
        />
      ))}
    </View>
  </>
);

const styles = StyleSheet.create({
  box: { gap: 8 },
  hint: { ...type.label, color: colors.textSecondary },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
