import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BigButton } from '../foundation/kit/BigButton';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Icon } from '../foundation/kit/Icon';
import { IconDisc } from '../foundation/kit/IconDisc';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TitleAndSubtitle } from '../foundation/kit/TitleAndSubtitle';
import { readStoredValue } from '../foundation/storage/storedValue';
import { colors, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { appState } from '../platform/appState';
import { keyValue } from '../platform/keyValue';
import { links } from '../platform/links';
import { nativeModules, type PermissionsModule, type PhonePermissions } from '../platform/nativeModules';
import { checkNativePermissions } from '../ringing/pushRegistration';

type Row = {
  permission: keyof PhonePermissions;
  title: string;
  reason: string;
  /** Name of the native function that opens the phone's settings page for this permission. */
  page: Exclude<keyof PermissionsModule, 'checkPermissions'>;
  /** Optional: after "Baad Mein" it is not asked for again. */
  isChoice?: boolean;
};

const ROWS: Row[] = [
  {
    permission: 'areNotificationsEnabled',
    title: 'Notifications',
    reason: 'Bina iske order ki ring nahi aayegi',
    page: 'openNotificationSettings',
  },
  {
    permission: 'ringsWhenSilenced',
    title: 'Do Not Disturb',
    reason: 'Phone silent ho tab bhi order ki ring aaye — list mein KVR chuniye',
    page: 'openSilencedSettings',
    isChoice: true,
  },
];

/** Only the native ringing card needs these. */
const CARD_ROWS: Row[] = [
  {
    permission: 'hasFullScreen',
    title: 'Full Screen Alerts',
    reason: 'Phone lock ho tab bhi order call jaisi screen pe aaye',
    page: 'openFullScreenSettings',
  },
  {
    permission: 'hasOverlay',
    title: 'Display Over Other Apps',
    reason: 'Doosri app chal rahi ho tab upar order card aaye',
    page: 'openOverlaySettings',
  },
];

/**
 * Opens a page of the phone's settings. If an older package cannot open that page, the phone's page about this app
 * is opened instead.
 */
async function openSettings(page: Row['page']): Promise<void> {
  try {
    await (nativeModules.permissions?.[page] ?? links.openAppSettings)();
  } catch (error) {
    console.warn(`[callPermissions] ${page} error:`, error);
  }
}

const POSTPONED_KEY = 'kvr_ring_setup_chosen';

/**
 * Asks people who take orders to allow what the phone needs to ring, until it is allowed or they press "Baad
 * Mein".
 */
export function RingSetupSheet({ enabled }: { enabled: boolean }) {
  const [permissions, setPermissions] = useState<Partial<PhonePermissions> | null>(null);
  const [wasPostponed, setWasPostponed] = useState(false);
  const [isPostponed, setIsPostponed] = useState(false);
  const isActive = enabled && !isPostponed;

  useEffect(() => {
    if (!isActive) return undefined;
    // A package that cannot report its permissions returns null. Nothing is asked for then, because the questions
    // would never end.
    const read = async (): Promise<void> => {
      setWasPostponed((await readStoredValue(POSTPONED_KEY)) === true);
      setPermissions(await checkNativePermissions());
    };
    void read();
    // Read again when the user returns from the phone's settings.
    return appState.subscribe((inFront) => {
      if (inFront) void read();
    });
  }, [isActive]);

  function postpone(): void {
    setIsPostponed(true);
    void keyValue.set(POSTPONED_KEY, 'true').catch(() => {});
  }
  const rows = nativeModules.orderRing ? [...ROWS, ...CARD_ROWS] : ROWS;
  const isNeeded = rows.some(
    (row) => permissions?.[row.permission] === false && !(row.isChoice && wasPostponed),
  );
  return (
    <BottomSheet visible={isActive && isNeeded} onClose={postpone}>
      <SheetHeader
        title="Order Ring Setup"
        subtitle="Naye order ki ring miss na ho — ye chalu karein"
        picture={<IconDisc icon="bell" size={48} />}
        onClose={postpone}
      />
      {rows.map(({ permission, title, reason, page }) => {
        const isOn = !!permissions?.[permission];
        return (
          <View key={permission} style={styles.row}>
            <Icon
              name={isOn ? 'check-circle' : 'alert-circle'}
              size={22}
              color={isOn ? colors.success : colors.danger}
            />
            <TitleAndSubtitle title={title} sub={reason} strong />
            {isOn ? (
              <Text style={styles.on}>On</Text>
            ) : (
              <SoftButton
                text="Chalu Karein"
                label={`Chalu Karein: ${title}`}
                color={colors.white}
                background={colors.primary}
                onPress={() => void openSettings(page)}
              />
            )}
          </View>
        );
      })}
      <BigButton text="Baad Mein" color={colors.textSecondary} style={styles.later} onPress={postpone} />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    marginHorizontal: SCREEN_X,
    paddingVertical: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  on: { ...type.heading, color: colors.success },
  later: { margin: SCREEN_X, marginBottom: 0 },
});
