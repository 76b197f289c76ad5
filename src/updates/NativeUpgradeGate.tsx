import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { BigButton } from '../foundation/kit/BigButton';
import { Icon } from '../foundation/kit/Icon';
import { IconDisc } from '../foundation/kit/IconDisc';
import { Modal } from '../foundation/kit/Modal';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, elevation, radius, spacing, type } from '../foundation/look/tokens';
import { links } from '../platform/links';
import {
  APK_URL,
  getInstalledNativeVersion,
  getInstalledNativeVersionCode,
  MIN_NATIVE_VERSION,
  type MinNativeVersion,
} from './nativeVersion';

type Props = {
  required?: MinNativeVersion | string;
  /** The published minimum; used when `required` is a text. */
  server?: MinNativeVersion;
  onDismiss?: () => void;
};

/** Covers the app while the installed package is too old for it. */
export function NativeUpgradeGate({ required = MIN_NATIVE_VERSION, server, onDismiss }: Props) {
  const [opening, setOpening] = useState(false);
  const minimum = typeof required === 'string' ? server : required;
  const version = minimum?.version || (typeof required === 'string' && required) || MIN_NATIVE_VERSION;

  const download = async () => {
    setOpening(true);
    await links.open(APK_URL).catch(() => {});
    setOpening(false);
  };

  return (
    <Modal visible animationType="fade" onRequestClose={() => {}} survivesReload>
      <ScrollView style={styles.page} contentContainerStyle={styles.centred}>
        <View style={styles.card}>
          <IconDisc icon="download-cloud" size={76} />
          <Text accessibilityRole="header" style={styles.title}>
            Update Required
          </Text>
          <Text style={styles.text}>
            This phone is running an old version of KVR. Orders, the incoming order alarm and notifications
            will not work correctly until you install the new app.
          </Text>
          <View style={styles.versions}>
            <Version
              label="Installed"
              version={getInstalledNativeVersion()}
              build={String(getInstalledNativeVersionCode())}
              color={colors.textMuted}
            />
            <Icon name="arrow-right" size={18} color={colors.textFaint} />
            <Version label="Required" version={version} build={minimum?.versionCode} color={colors.primary} />
          </View>
          <BigButton
            icon="download"
            text="Download & Install New App"
            busy={opening}
            busyText="Opening Download…"
            fontSize={15}
            style={styles.button}
            onPress={() => void download()}
          />
          <Text style={styles.help}>
            The download opens in your browser. Open the file when it finishes and tap Install — you do not
            need to uninstall the old app first, and nothing is lost.
          </Text>
          {onDismiss && (
            <SoftButton
              text="Remind Me Later"
              color={colors.textMuted}
              background="transparent"
              style={styles.later}
              onPress={onDismiss}
            />
          )}
        </View>
      </ScrollView>
    </Modal>
  );
}

type VersionProps = { label: string; version: string; build?: string; color: string };

function Version({ label, version, build, color }: VersionProps) {
  return (
    <View style={styles.version}>
      <Text style={styles.versionLabel}>{label}</Text>
      <Text style={[styles.versionText, { color }]}>{`v${version}${build ? ` (${build})` : ''}`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  centred: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.xl },
  card: {
    width: '100%',
    maxWidth: 420,
    alignItems: 'center',
    padding: spacing.xl,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    ...elevation.md,
  },
  title: { marginTop: 18, ...type.titleLarge, color: colors.text },
  text: { marginTop: 10, ...type.text, color: colors.textSecondary, textAlign: 'center' },
  versions: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'stretch',
    marginVertical: 20,
    padding: 14,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceSoft,
    borderWidth: 1,
    borderColor: colors.border,
  },
  version: { flex: 1, alignItems: 'center', gap: 2 },
  versionLabel: { ...type.label, color: colors.textMuted },
  versionText: type.price,
  button: { alignSelf: 'stretch' },
  help: { marginTop: 14, ...type.label, color: colors.textMuted, textAlign: 'center' },
  later: { marginTop: 8 },
});
