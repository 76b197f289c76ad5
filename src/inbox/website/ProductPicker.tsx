import { useDeferredValue, useRef, useState } from 'react';
import {
  FlatList,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { fetchPosCatalog } from '../../catalogue/catalogue';
import { filterProducts } from '../../catalogue/productSearch';
import { field } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { CheckBox } from '../../foundation/kit/CheckBox';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { Pill } from '../../foundation/kit/Pill';
import { InlineError } from '../../foundation/kit/InlineError';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SearchBand } from '../../foundation/kit/SearchBand';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Stepper } from '../../foundation/kit/Stepper';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { useKeyboard } from '../../platform/keyboard';
import { cartCard, MAX_PIECES, type PickedProduct, productsCard, toggleProduct } from './pickedProducts';
import type { WebsiteCardRequest } from './websiteCards';

/** `products` are only shown to the visitor; a `cart` also has grade, pack and quantity. */
export type PickerMode = 'products' | 'cart';

type Props = {
  mode: PickerMode;
  busy: boolean;
  /** Why the last attempt to send failed. */
  problem: string;
  onSend: (message: string, card: WebsiteCardRequest) => void;
  onClose: () => void;
};

/** Sheet for picking products to send to a website visitor. */
export function ProductPicker({ mode, busy, problem, onSend, onClose }: Props) {
  const { height } = useWindowDimensions();
  const [search, setSearch] = useState('');
  const deferredSearch = useDeferredValue(search);
  const [picks, setPicks] = useState<PickedProduct[]>([]);
  const [message, setMessage] = useState('');
  const catalogue = usePageData({
    active: true,
    read: () => fetchPosCatalog(),
    fallbackError: 'Catalogue not loaded',
  });
  const products = catalogue.data?.products;
  const isCart = mode === 'cart';
  const list = useRef<ScrollViewInstance>(null);
  const { visible: isTyping } = useKeyboard();

  const change = (changed: PickedProduct, to: Partial<PickedProduct>): void =>
    setPicks((all) => all.map((pick) => (pick === changed ? { ...pick, ...to } : pick)));

  const send = (): void =>
    isCart
      ? onSend(message.trim() || 'Aapke liye cart bana diya — ek tap mein order 👇', cartCard(picks))
      : onSend(message.trim() || 'Ye dekhiye 👇', productsCard(picks));

  return (
    <BottomSheet
      visible
      onClose={onClose}
      ignoresOutsideTap={picks.length > 0}
      style={{ height: height * 0.85 }}
    >
      <SheetHeader title={isCart ? 'Build A Cart' : 'Send Products'} onClose={onClose} />
      <SearchBand value={search} onChange={setSearch} placeholder="Search product" />
      {picks.length > 0 && (
        <ScrollView
          ref={list}
          keyboardShouldPersistTaps="handled"
          style={[styles.picked, { maxHeight: isTyping ? 104 : height * 0.27 }]}
          contentContainerStyle={styles.picks}
          // Scroll to the product picked last, whose options are chosen next.
          onContentSizeChange={() => list.current?.scrollToEnd({ animated: true })}
        >
          {picks.map((pick) => (
            <PickedRow
              key={pick.product.id}
              pick={pick}
              withChoices={isCart}
              onChange={(to) => change(pick, to)}
            />
          ))}
        </ScrollView>
      )}
      {products ? (
        <FlatList
          data={filterProducts(products, 'all', deferredSearch)}
          keyExtractor={({ id }) => String(id)}
          extraData={picks}
          renderItem={({ item }) => (
            <View style={styles.row}>
              <CheckBox
                label={item.name}
                on={picks.some(({ product }) => product.id === item.id)}
                onChange={() => setPicks((all) => toggleProduct(all, item))}
              />
            </View>
          )}
          initialNumToRender={14}
          keyboardShouldPersistTaps="handled"
          ListEmptyComponent={<EmptyState icon="package" text="No match" />}
        />
      ) : (
        <LoadingOrFailedState problem={catalogue.error} onRetry={catalogue.retry} />
      )}
      <View style={styles.foot}>
        <InlineError text={problem} />
        <View style={styles.line}>
          <TextInput
            accessibilityLabel="Message"
            value={message}
            onChangeText={setMessage}
            placeholder="Message (optional)"
            placeholderTextColor={colors.textFaint}
            style={[field, styles.message]}
          />
          <BigButton
            text={`Send (${picks.length})`}
            busy={busy}
            disabled={!picks.length}
            style={styles.send}
            onPress={send}
          />
        </View>
        <Text style={styles.hint}>The website prices everything live — the customer taps to order.</Text>
      </View>
    </BottomSheet>
  );
}

type RowProps = { pick: PickedProduct; withChoices: boolean; onChange: (to: Partial<PickedProduct>) => void };

function PickedRow({ pick, withChoices, onChange }: RowProps) {
  const { product, gradeId, grams, qty } = pick;
  return (
    <View style={styles.pick}>
      <View style={styles.line}>
        <Text numberOfLines={1} style={styles.name}>
          {product.name}
        </Text>
        {withChoices && (
          <Stepper
            value={qty}
            what={product.name}
            min={1}
            max={MAX_PIECES}
            onStep={(delta) => onChange({ qty: qty + delta })}
          />
        )}
      </View>
      {withChoices && (
        <ScrollRow contentContainerStyle={styles.choices}>
          {product.qualities.map(({ id, quality_name }) => (
            <Pill
              key={`grade ${id}`}
              text={quality_name}
              on={Number(id) === gradeId}
              onPress={() => onChange({ gradeId: Number(id) })}
            />
          ))}
          <View style={styles.between} />
          {product.packs.map(({ pack_id, label, weight_grams }) => (
            <Pill
              key={`pack ${pack_id}`}
              text={label}
              on={weight_grams === grams}
              onPress={() => onChange({ grams: weight_grams })}
            />
          ))}
        </ScrollRow>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  picked: { flexGrow: 0, flexShrink: 0, backgroundColor: colors.primarySoft },
  picks: { gap: 10, paddingHorizontal: SCREEN_X, paddingVertical: 10 },
  row: { paddingHorizontal: SCREEN_X },
  pick: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  name: { flex: 1, ...type.name, color: colors.text },
  choices: { gap: 6 },
  between: { width: 1, backgroundColor: colors.border },
  foot: {
    gap: 8,
    paddingHorizontal: SCREEN_X,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  message: { flex: 1, height: 52 },
  send: { minWidth: 124 },
  hint: { ...type.caption, color: colors.textMuted, textAlign: 'center' },
});
