import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';

type Props = {
  title: string;
  note?: string;
  cost?: string;
  /** Empty for none. */
  code: string;
  /** Shown when there is no code. */
  none?: string;
  /** Missing for staff who may only see the code. */
  actions?: { onScan: () => void; onType: () => void; onRemove?: () => void };
  disabled: boolean;
};

/** A product, pack or grade with its barcode and the buttons to change it. */
export const CodeRow = ({ title, note, cost, code, none = 'No Barcode', actions, disabled }: Props) => (
  <View style={styles.row}>
    <View style={styles.words}>
      <Text numberOfLines={1} style={styles.title}>
        {title}
        {!!note && <Text style={styles.note}> {note}</Text>}
      </Text>
      {!!cost && <Text style={styles.cost}>{cost}</Text>}
      <Text numberOfLines={1} style={[styles.code, !!code && styles.bound]}>
        {code || none}
      </Text>
    </View>
    {actions && (
      <>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Scan the code of ${title}`}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={actions.onScan}
          style={({ pressed }) => [styles.scan, (pressed || disabled) && { opacity: 0.6 }]}
        >
          <Icon name="barcode-scan" set="mci" size={16} color={colors.white} />
          <Text style={styles.scanText}>Scan</Text>
        </Pressable>
        <IconButton
          icon="edit-2"
          iconSize={15}
          label={`Type the code of ${title}`}
          disabled={disabled}
          onPress={actions.onType}
        />
        {actions.onRemove && (
          <RemoveButton
            iconSize={15}
            label={`Remove the code of ${title}`}
            disabled={disabled}
            onPress={actions.onRemove}
          />
        )}
      </>
    )}
  </View>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 64,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  words: { flex: 1, alignItems: 'flex-start', gap: 2 },
  title: { ...type.name, color: colors.text },
  note: { ...type.label, color: colors.textMuted },
  cost: { ...type.label, color: colors.warningStrong },
  code: {
    maxWidth: '100%',
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: radius.field,
    overflow: 'hidden',
    ...type.tag,
    color: colors.textMuted,
    backgroundColor: colors.surfaceMuted,
  },
  bound: { letterSpacing: 0.6, color: colors.goStrong, backgroundColor: colors.successGround },
  scan: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 38,
    paddingHorizontal: 11,
    borderRadius: 19,
    backgroundColor: colors.primary,
  },
  scanText: { ...type.tag, color: colors.white },
});
