import { StyleSheet, View } from 'react-native';
import { centeredColumn } from '../look/formStyles';
import { colors, radius, type } from '../look/tokens';
import { Icon } from './Icon';
import { SoftButton } from './SoftButton';
import { Text } from './Text';

type Props = { onAgain: () => void; onClose: () => void };

/** Shown in place of a sheet that failed to render. */
export const SheetErrorFallback = ({ onAgain, onClose }: Props) => (
  <View style={styles.veil}>
    <View style={styles.card} accessibilityRole="alert">
      <Icon name="alert-circle" size={30} color={colors.textFaint} />
      <Text style={styles.title}>This window cannot be shown</Text>
      <Text style={styles.text}>Something in it is not as expected. Everything else goes on working.</Text>
      <View style={styles.buttons}>
        <SoftButton text="Close" onPress={onClose} />
        <SoftButton icon="refresh-cw" text="Open Again" onPress={onAgain} />
      </View>
    </View>
  </View>
);

const styles = StyleSheet.create({
  veil: { flex: 1, justifyContent: 'center', padding: 16, backgroundColor: colors.backdrop },
  card: {
    ...centeredColumn(480),
    alignItems: 'center',
    gap: 12,
    padding: 24,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  title: { ...type.title, color: colors.text },
  text: { ...type.text, color: colors.textMuted, textAlign: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 10 },
});
