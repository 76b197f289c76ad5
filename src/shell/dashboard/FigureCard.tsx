import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { FitText } from '../../foundation/kit/FitText';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import { Press } from './Press';

type Props = {
  label: string;
  icon: FeatherName;
  /** The colour of the icon and of its tinted background. */
  tone: string;
  value: string;
  valueColor?: string;
  /** Larger text, for the two main figures of the day. */
  big?: boolean;
  onPress: () => void;
  /** Shown below the figure. */
  children: ReactNode;
};

/** A card with one figure of the business. A tap opens the page that the figure belongs to. */
export function FigureCard({
  label,
  icon,
  tone,
  value,
  valueColor = colors.text,
  big = false,
  onPress,
  children,
}: Props) {
  return (
    <Press onPress={onPress} style={[panel, styles.card]}>
      <View style={styles.head}>
        <View style={[styles.icon, { backgroundColor: `${tone}1A` }]}>
          <Icon name={icon} size={15} color={tone} />
        </View>
        <TightText numberOfLines={2} style={styles.label}>
          {label}
        </TightText>
      </View>
      <FitText text={value} size={big ? 25 : 20} style={[styles.value, { color: valueColor }]} />
      {children}
    </Press>
  );
}

export const CardLine = ({ children }: { children: ReactNode }) => (
  <Text style={styles.line}>{children}</Text>
);

const styles = StyleSheet.create({
  card: { flex: 1, gap: 6, padding: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  icon: { width: 28, height: 28, borderRadius: radius.field, alignItems: 'center', justifyContent: 'center' },
  label: { flex: 1, ...type.tag, color: colors.textSecondary },
  value: type.strongFigure,
  line: { ...type.label, color: colors.textMuted },
});
