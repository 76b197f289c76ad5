import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BigButton } from '../foundation/kit/BigButton';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Icon } from '../foundation/kit/Icon';
import { IconDisc } from '../foundation/kit/IconDisc';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TwoLines } from '../foundation/kit/TwoLines';
import { keptValue } from '../foundation/storage/keptValue';
import { colors, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { appState } from '../platform/appState';
import { keyValue } from '../platform/keyValue';
import { links } from '../platform/links';
import { nativeModules, type PermissionsModule, type PhoneAllows } from '../platform/nativeModules';
import { checkNativePermissions } from '../ringing/pushRegistration';

type Row = {
  allows: keyof PhoneAllows;
  title: string;
  reason: string;
  /** The page of the phone's settings where it is changed. */
  page: Exclude<keyof PermissionsModule, 'checkPermissions'>;
  /** Somebody may want it so: whoever has said "later" is not asked again. */
  isChoice?: boolean;
};

const ROWS: Row[] = [
  {
    allows: 'areNotificationsEnabled',
    title: 'Notifications',
    reason: 'Bina iske order ki ring nahi aayegi',
    page: 'openNotificationSettings',
  },
  {
    allows: 'ringsWhenSilenced',
    title: 'Do Not Disturb',
    reason: 'Phone silent ho tab bhi order ki ring aaye — list mein KVR chuniye',
    page: 'openSilencedSettings',
    isChoice: true,
  },
];

/** What only a ringing card of the phone's own uses. */
const CARD_ROWS: Row[] = [
  {
    allows: 'hasFullScreen',
    title: 'Full Screen Alerts',
    reason: 'Phone lock ho tab bhi order call jaisi screen pe aaye',
    page: 'openFullScreenSettings',
  },
  {
    allows: 'hasOverlay',
    title: 'Display Over Other Apps',
    reason: 'Doosri app chal rahi ho tab upar order card aaye',
    page: 'openOverlaySettings',
  },
];

/** An older package may lack a page; the app's own settings lead to it on every phone. */
async function open(page: Row['page']): Promise<void> {
  try {
    await (nativeModules.permissions?.[page] ?? links.openAppSettings)();
  } catch (error) {
    console.warn(`[callPermissions] ${page} error:`, error);
  }
}

const CHOSEN = 'kvr_ring_setup_chosen';

/** Asks whoever takes orders for what the phone needs to ring, until it is allowed or the person says later. */
export function RingSetupSheet({ enabled }: { enabled: boolean }) {
  const [allows, setAllows] = useState<Partial<PhoneAllows> | null>(null);
  const [hasChosen, setHasChosen] = useState(false);
  const [isPutOff, setIsPutOff] = useState(false);
  const isWatching = enabled && !isPutOff;

  useEffect(() => {
    if (!isWatching) return undefined;
    // A package that cannot tell gets no questions: they would never end.
    const read = async (): Promise<void> => {
      setHasChosen((await keptValue(CHOSEN)) === true);
      setAllows(await checkNativePermissions());
    };
    void read();
    // The phone's settings are another app.
    return appState.subscribe((inFront) => {
      if (inFront) void read();
    });
  }, [isWatching]);

  function putOff(): void {
    setIsPutOff(true);
    void keyValue.set(CHOSEN, 'true').catch(() => {});
  }
  const rows = nativeModules.orderRing ? [...ROWS, ...CARD_ROWS] : ROWS;
  const isNeeded = rows.some((row) => allows?.[row.allows] === false && !(row.isChoice && hasChosen));
  return (
    <BottomSheet visible={isWatching && isNeeded} onClose={putOff}>
      <SheetHeader
        title="Order Ring Setup"
        subtitle="Naye order ki ring miss na ho — ye chalu karein"
        picture={<IconDisc icon="bell" size={48} />}
        onClose={putOff}
      />
      {rows.map(({ allows: key, title, reason, page }) => {
        const isOn = !!allows?.[key];
        return (
          <View key={key} style={styles.row}>
            <Icon
              name={isOn ? 'check-circle' : 'alert-circle'}
              size={22}
              color={isOn ? colors.success : colors.danger}
            />
            <TwoLines title={title} sub={reason} strong />
            {isOn ? (
              <Text style={styles.on}>On</Text>
            ) : (
              <SoftButton
                text="Chalu Karein"
                label={`Chalu Karein: ${title}`}
                color={colors.white}
                background={colors.primary}
                onPress={() => void open(page)}
              />
            )}
          </View>
        );
      })}
      <BigButton text="Baad Mein" color={colors.textSecondary} style={styles.later} onPress={putOff} />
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
