import { useState } from 'react';
import { Pressable, StatusBar, StyleSheet, View } from 'react-native';
import { centeredColumn } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { IconButton } from '../foundation/kit/IconButton';
import { Icon } from '../foundation/kit/Icon';
import { Modal } from '../foundation/kit/Modal';
import { ScrollRow } from '../foundation/kit/ScrollRow';
import { Text } from '../foundation/kit/Text';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { colors, radius, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { haptics } from '../platform/haptics';
import { SlidingInView } from '../platform/AnimatedView';
import { ScannerCamera } from './ScannerCamera';
import { type ScanVerdict, useCodeScans } from './useCodeScans';

type Props = {
  visible: boolean;
  /** Codes are looked up in these products first, without the network. */
  products?: CatalogProduct[];
  /** Closes after the first product, and hides the switch for scanning several. */
  singleScan?: boolean;
  title?: string;
  doneLabel?: string;
  /**
   * Identifies what scanned products are added to, such as an open bill. If it changes while a code is being
   * looked up, the product is not added.
   */
  destination?: string;
  onClose: () => void;
  /**
   * Adds the product, and then returns nothing. A page that checks each scan itself returns a verdict for the
   * scanner to show.
   */
  onScannedProduct: (product: CatalogProduct) => ScanVerdict | void;
};

/** Full-screen scanner that looks up the products of the scanned codes. */
export function BarcodeScannerModal({ visible, singleScan = false, ...scannerProps }: Props) {
  const [multi, setMulti] = useState(true);
  const [torch, setTorch] = useState(false);
  return (
    <Modal
      visible={visible}
      animationType="slide"
      avoidKeyboard={false}
      onRequestClose={scannerProps.onClose}
    >
      <OpenScanner
        {...scannerProps}
        singleScan={singleScan}
        multi={multi && !singleScan}
        onMulti={setMulti}
        torch={torch}
        onTorch={setTorch}
      />
    </Modal>
  );
}

type OpenScannerProps = Omit<Props, 'visible'> & {
  multi: boolean;
  onMulti: (multi: boolean) => void;
  torch: boolean;
  onTorch: (torch: boolean) => void;
};

/** A component of its own, so that every opening of the scanner starts without earlier scans. */
function OpenScanner({
  products = [],
  singleScan,
  title = '📷 Barcode Scanner',
  doneLabel,
  destination,
  onClose,
  onScannedProduct,
  multi,
  onMulti,
  torch,
  onTorch,
}: OpenScannerProps) {
  const insets = useInsets();
  const { count, recent, banner, flash, pendingCode, onDetected, addAgain } = useCodeScans({
    products,
    destination,
    closesAfterOne: !multi,
    onClose,
    onScannedProduct,
  });
  const done = doneLabel ?? (count ? `Done · View Cart (${count} Added)` : 'Done & Back to POS');

  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <StatusBar barStyle="light-content" />
      <View style={styles.header}>
        <View style={styles.titles}>
          <Text style={styles.title} numberOfLines={2} accessibilityRole="header">
            {title}
          </Text>
          {!singleScan && count > 0 && <Text style={styles.badge}>{`${count} added`}</Text>}
        </View>
        {!singleScan && (
          <Pressable
            accessibilityRole="switch"
            accessibilityLabel="Scan several products"
            aria-checked={multi}
            hitSlop={4}
            style={[styles.mode, multi && styles.modeOn]}
            onPress={() => {
              haptics.light();
              onMulti(!multi);
            }}
          >
            <Icon name={multi ? 'layers' : 'square'} size={14} color={colors.white} />
            <Text style={styles.modeText}>{multi ? 'Multi-Scan' : 'Single'}</Text>
          </Pressable>
        )}
        <IconButton
          icon="x"
          label="Close scanner"
          size={40}
          color={colors.white}
          background={colors.glass}
          onPress={onClose}
        />
      </View>

      <View style={styles.middle}>
        <ScannerCamera
          torch={torch}
          onTorch={onTorch}
          flash={flash}
          pendingCode={pendingCode}
          onCode={onDetected}
        />
        {banner && (
          <SlidingInView
            from="above"
            style={[styles.banner, { backgroundColor: banner.ok ? colors.successStrong : colors.danger }]}
            accessibilityRole="alert"
          >
            <Text style={styles.bannerText} numberOfLines={3}>
              {banner.text}
            </Text>
            {banner.mayRepeat && (
              <Pressable
                accessibilityRole="button"
                accessibilityLabel="Add one more"
                hitSlop={8}
                style={styles.more}
                onPress={addAgain}
              >
                <Text style={styles.moreText}>+1</Text>
              </Pressable>
            )}
          </SlidingInView>
        )}
      </View>

      <View style={styles.footer}>
        {recent.length > 0 && (
          <>
            <Text style={styles.recentTitle}>Recently Scanned ({count})</Text>
            <ScrollRow contentContainerStyle={styles.recentRow}>
              {recent.map(({ id, name, time }) => (
                <View key={id} style={styles.chip}>
                  <Text style={styles.chipName} numberOfLines={1}>
                    {name}
                  </Text>
                  <Text style={styles.chipTime}>{time}</Text>
                </View>
              ))}
            </ScrollRow>
          </>
        )}
        <BigButton
          icon={doneLabel ? 'check' : 'shopping-cart'}
          text={done}
          style={styles.done}
          onPress={onClose}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: SCREEN_X,
    height: 64,
  },
  titles: { flex: 1, alignItems: 'flex-start', gap: 2 },
  title: { ...type.title, color: colors.white },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 1,
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.success,
    ...type.count,
    color: colors.white,
  },
  mode: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 36,
    paddingHorizontal: 12,
    borderRadius: 18,
    backgroundColor: colors.glass,
  },
  modeOn: { backgroundColor: colors.primary },
  modeText: { ...type.tag, color: colors.white },
  middle: { flex: 1, overflow: 'hidden' },
  banner: {
    position: 'absolute',
    top: spacing.md,
    left: SCREEN_X,
    right: SCREEN_X,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    borderRadius: radius.sm,
    paddingHorizontal: 14,
    paddingVertical: 12,
  },
  bannerText: { flex: 1, ...type.name, color: colors.white, textAlign: 'center' },
  more: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 56,
    height: 44,
    borderRadius: radius.field,
    backgroundColor: colors.surface,
  },
  moreText: { ...type.heading, color: colors.text },
  footer: { paddingHorizontal: SCREEN_X, paddingTop: spacing.md, paddingBottom: spacing.lg, gap: spacing.sm },
  recentTitle: { ...type.badge, letterSpacing: 0.6, color: colors.textFaint, textTransform: 'uppercase' },
  recentRow: { gap: spacing.sm },
  chip: {
    maxWidth: 180,
    borderRadius: radius.field,
    paddingHorizontal: 12,
    paddingVertical: 8,
    backgroundColor: colors.glass,
  },
  chipName: { ...type.labelStrong, color: colors.white },
  chipTime: { ...type.qty, color: colors.textOnDark, marginTop: 1 },
  done: { ...centeredColumn(480), marginTop: spacing.xs },
});
