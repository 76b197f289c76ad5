import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { buildConfig } from '../platform/device';
import { otaLabel } from './updates';

/** Version, build number and update that are running, so that staff can read them out on the telephone. */
export function VersionTag() {
  return (
    <Text style={{ ...type.caption, color: colors.textMuted, textAlign: 'center' }}>
      {`v${buildConfig.version || '?'} (${buildConfig.android?.versionCode || '?'}) · ${otaLabel()}`}
    </Text>
  );
}
