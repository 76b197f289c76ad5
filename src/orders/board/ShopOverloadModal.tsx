import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SHOP_CITY } from '../../foundation/config';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { Icon, type IconName, type IconSet } from '../../foundation/kit/Icon';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { ShopStatus } from './useShopSwitches';

type Props = {
  visible: boolean;
  onClose: () => void;
  rushMode: boolean;
  onToggleRushMode: () => void;
  /** When rush mode ends, as shown to staff. */
  rushEndsAt?: string;
  /** Undefined until the back office has reported it. The switch is hidden until then. */
  instantEnabled?: boolean;
  onToggleInstantDelivery?: () => void;
  shopStatus: ShopStatus;
  onChangeShopStatus: (status: ShopStatus) => void;
  activePreparingCount: number;
  pendingCount: number;
};

type Look = { color: string; ground: string; line: string };

const AMBER: Look = {
  color: colors.warningStrong,
  ground: colors.warningPale,
  line: colors.warningLineStrong,
};
const GREEN: Look = { color: colors.successStrong, ground: colors.successPale, line: colors.goLineStrong };
const RED: Look = { color: colors.dangerStrong, ground: colors.dangerPale, line: colors.dangerLineStrong };

const STATUSES: [ShopStatus, string, Look][] = [
  ['open', 'Open', GREEN],
  ['auto', 'Auto (Hours)', AMBER],
  ['closed', 'Paused', RED],
];

/** Controls which deliveries the website offers while the shop is busy. */
export function ShopOverloadModal({
  visible,
  onClose,
  rushMode,
  onToggleRushMode,
  rushEndsAt = '',
  instantEnabled,
  onToggleInstantDelivery,
  shopStatus,
  onChangeShopStatus,
  activePreparingCount,
  pendingCount,
}: Props) {
  return (
    <BottomSheet visible={visible} onClose={onClose}>
      <View style={styles.handle} />
      <SheetHeader
        title="Shop Overload & Rush"
        subtitle={`${activePreparingCount} packing · ${pendingCount} pending confirmation`}
        onClose={onClose}
      />
      <ScrollView contentContainerStyle={styles.content}>
        <SwitchCard
          title="Rush Hour Mode"
          icon="zap"
          look={rushMode ? AMBER : undefined}
          state={
            !rushMode
              ? 'OFF'
              : rushEndsAt
                ? `ON — turns itself off at ${rushEndsAt}`
                : 'ON — website shows delivery slots'
          }
          on={rushMode}
          fill={rushMode ? colors.warning : undefined}
          onPress={() => {
            haptics.medium();
            onToggleRushMode();
          }}
        >
          {rushMode
            ? 'For 6 hours your riders deliver by slot on the website; customers can still pick up from the shop. Here the screen stays awake with loud alerts.'
            : 'For a heavy rush: 6 hours of slot-only delivery for your riders, then it switches itself off. To stop quick delivery for longer, use Own Rider Quick Delivery below.'}
        </SwitchCard>
        {instantEnabled !== undefined && onToggleInstantDelivery && (
          <SwitchCard
            title="Own Rider Quick Delivery"
            icon="moped"
            set="mci"
            look={instantEnabled ? undefined : RED}
            state={
              instantEnabled ? 'On — website shows "Get in X min"' : 'Off — website shows time slots only'
            }
            stateColor={instantEnabled ? GREEN.color : RED.color}
            on={instantEnabled}
            fill={instantEnabled ? undefined : colors.success}
            onPress={onToggleInstantDelivery}
          >
            {`Stays as you set it — no 6-hour limit. Off: ${SHOP_CITY} customers pick a delivery slot for your riders, or pick up from the shop.`}
          </SwitchCard>
        )}
        <Text accessibilityRole="header" style={styles.heading}>
          Store Website Status
        </Text>
        <View style={styles.segments}>
          {STATUSES.map(([status, text, look]) => {
            const on = status === shopStatus;
            return (
              <Pressable
                key={status}
                accessibilityRole="button"
                aria-selected={on}
                aria-pressed={on}
                onPress={() => {
                  haptics.light();
                  onChangeShopStatus(status);
                }}
                style={[styles.segment, on && { backgroundColor: look.ground, borderColor: look.line }]}
              >
                <View style={[styles.dot, { backgroundColor: look.color }]} />
                <TightText numberOfLines={1} style={[styles.segmentText, on && { color: look.color }]}>
                  {text}
                </TightText>
              </Pressable>
            );
          })}
        </View>
        <BigButton
          text="Done"
          onPress={() => {
            haptics.light();
            onClose();
          }}
        />
      </ScrollView>
    </BottomSheet>
  );
}

type SwitchProps = {
  title: string;
  icon: IconName;
  set?: IconSet;
  look?: Look;
  state: string;
  stateColor?: string;
  on: boolean;
  /** Background colour of the button, if it should stand out. */
  fill?: string;
  onPress: () => void;
  children: ReactNode;
};

/** A switch with its current state and an explanation of what it does. */
function SwitchCard({ title, icon, set, look, state, stateColor, on, fill, onPress, children }: SwitchProps) {
  const color = stateColor ?? look?.color ?? colors.textMuted;
  return (
    <View style={[styles.card, look && { backgroundColor: look.ground, borderColor: look.line }]}>
      <View style={styles.row}>
        <Icon name={icon} set={set} size={24} color={color} />
        <View style={styles.words}>
          <Text style={styles.title}>{title}</Text>
          <Text style={[styles.state, { color }]}>{state}</Text>
        </View>
        <Pressable
          accessibilityRole="switch"
          accessibilityLabel={title}
          aria-checked={on}
          onPress={onPress}
          style={({ pressed }) => [
            styles.button,
            !!fill && { backgroundColor: fill, borderColor: fill },
            pressed && styles.pressed,
          ]}
        >
          <Text style={[styles.buttonText, !!fill && styles.filled]}>{on ? 'Turn Off' : 'Turn On'}</Text>
        </Pressable>
      </View>
      <Text style={styles.text}>{children}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  handle: {
    alignSelf: 'center',
    width: 40,
    height: 4,
    marginTop: 8,
    borderRadius: 2,
    backgroundColor: colors.border,
  },
  content: { gap: 12, padding: SCREEN_X },
  card: {
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 1 },
  title: { ...type.heading, color: colors.text },
  state: type.labelStrong,
  text: { ...type.textSmall, color: colors.textSecondary },
  button: {
    height: 44,
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  pressed: { opacity: 0.7 },
  buttonText: { ...type.button, color: colors.text },
  filled: { color: colors.white },
  heading: { marginTop: 4, ...type.name, color: colors.text },
  segments: { flexDirection: 'row', gap: 8 },
  segment: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 46,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  segmentText: { flexShrink: 1, ...type.labelStrong, color: colors.textSecondary },
});
