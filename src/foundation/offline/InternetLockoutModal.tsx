import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { links } from '../../platform/links';
import { PING_URL } from '../config';
import { BigButton } from '../kit/BigButton';
import { Icon } from '../kit/Icon';
import { IconDisc } from '../kit/IconDisc';
import { Modal } from '../kit/Modal';
import { SideBySide } from '../kit/SideBySide';
import { SoftButton } from '../kit/SoftButton';
import { Text } from '../kit/Text';
import { netStatus } from '../requests/netStatus';
import { timedFetch } from '../requests/transport';
import { colors, radius, spacing, type } from '../look/tokens';
const TICK_MS = 5_000;
const LOCK_AFTER_S = 60;

/**
 * Locks the whole app after a minute without a connection, because staff on duty must stay reachable. Tests the
 * connection every 5 seconds. The lock ends as soon as any request of the app gets a response.
 */
export function InternetLockoutModal() {
  /** Updated every 5 seconds; 0 while online. */
  const [offlineSeconds, setOfflineSeconds] = useState(0);
  const [checking, setChecking] = useState(false);

  async function ping(): Promise<void> {
    setChecking(true);
    // The result does not matter, as the request itself updates the online status.
    await timedFetch(PING_URL, {}, TICK_MS).catch(() => {});
    setChecking(false);
  }

  const tick = useEffectEvent(() => {
    if (netStatus.isOnline()) return;
    setOfflineSeconds(Math.round(netStatus.offlineMs() / 1000));
    void ping();
  });

  useEffect(() => {
    const timer = setInterval(() => tick(), TICK_MS);
    const unsubscribe = netStatus.subscribe((online) => {
      if (online) setOfflineSeconds(0);
    });
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, []);

  return (
    <Modal
      visible={offlineSeconds >= LOCK_AFTER_S}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      avoidKeyboard={false}
      onRequestClose={() => {}}
    >
      <ScrollView style={styles.veil} contentContainerStyle={styles.middle}>
        <View style={styles.card} accessibilityRole="alert">
          <IconDisc icon="wifi-off" size={76} color={colors.danger} />
          <View style={styles.duty}>
            <View style={styles.dot} />
            <Text style={styles.dutyText}>DUTY ACTIVE • NO INTERNET</Text>
          </View>
          <Text style={styles.title}>Internet Band Hai</Text>
          <Text style={styles.text}>
            Aapki shift chalu hai. Naye orders aur factory batch notifications praapt karne ke liye Mobile
            Data ya Wi-Fi ON karein.
          </Text>
          <View style={styles.duration}>
            <Icon name="clock" size={16} color={colors.textSecondary} />
            <Text style={styles.durationText}>
              Offline duration:{' '}
              <Text style={styles.time}>
                {Math.floor(offlineSeconds / 60)}m {offlineSeconds % 60}s
              </Text>
            </Text>
          </View>
          <View style={styles.notice}>
            <Text style={styles.noticeText}>
              ⚠️ Staff notice: Internet band rakhne par app lock rahega aur disconnect ka samay owner panel me
              record ho raha hai.
            </Text>
          </View>
          <View style={styles.wide}>
            <SideBySide>
              <BigButton
                icon="refresh-cw"
                text="Re-check Internet"
                fontSize={13}
                busy={checking}
                style={styles.button}
                onPress={() => void ping()}
              />
              <SoftButton
                icon="settings"
                text="Phone Settings"
                fontSize={13}
                color={colors.text}
                background={colors.surfaceMuted}
                style={styles.button}
                onPress={() => void links.openAppSettings().catch(() => {})}
              />
            </SideBySide>
          </View>
        </View>
      </ScrollView>
    </Modal>
  );
}

const styles = StyleSheet.create({
  veil: { flex: 1, backgroundColor: colors.text },
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.lg },
  card: {
    width: '100%',
    maxWidth: 420,
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: 18,
    paddingVertical: spacing.xl,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  duty: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: colors.danger },
  dutyText: { ...type.badge, letterSpacing: 0.6, color: colors.danger },
  title: { ...type.titleLarge, lineHeight: 30, color: colors.text },
  text: { ...type.text, color: colors.textSecondary, textAlign: 'center' },
  duration: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    paddingVertical: 11,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  durationText: { ...type.text, color: colors.textSecondary },
  time: { ...type.strongFigure, color: colors.text },
  notice: {
    alignSelf: 'stretch',
    padding: spacing.md,
    borderRadius: radius.sm,
    backgroundColor: colors.warningSoft,
  },
  noticeText: { ...type.label, color: colors.text },
  wide: { alignSelf: 'stretch' },
  // As high as two lines of text, so that both buttons have the same height even if only one text wraps.
  button: { gap: 6, minHeight: 50, paddingHorizontal: 6, paddingVertical: 8, borderRadius: radius.sm },
});
