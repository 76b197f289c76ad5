import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { buildConfig } from '../platform/device';
import { otaLabel } from './updates';

/** Which build and which script run, for whoever has to tell it on the telephone. */
export function VersionTag() {
  return (
    <Text style={{ ...type.caption, color: colors.textMuted, textAlign: 'center' }}>
      {`v${buildConfig.version || '?'} (${buildConfig.android?.versionCode || '?'}) · ${otaLabel()}`}
    </Text>
  );
}
