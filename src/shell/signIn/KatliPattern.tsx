import { StyleSheet } from 'react-native';
import { Defs, LinearGradient, Path, Pattern, Rect, Stop, Svg } from '../../platform/drawing';
import { colors } from '../../foundation/look/tokens';

/** A background of diamonds, like a tray of cut kaju katli, that fades out towards the bottom. */
export const KatliPattern = () => (
  <Svg style={StyleSheet.absoluteFill} width="100%" height="100%" aria-hidden>
    <Defs>
      <Pattern id="katli" width={56} height={92} patternUnits="userSpaceOnUse">
        <Path d="M28 3 L53 46 L28 89 L3 46 Z" fill={colors.primary} fillOpacity={0.06} />
        <Path
          d="M0 -43 L25 0 L0 43 L-25 0 Z M56 -43 L81 0 L56 43 L31 0 Z M0 49 L25 92 L0 135 L-25 92 Z M56 49 L81 92 L56 135 L31 92 Z"
          fill={colors.amber}
          fillOpacity={0.12}
        />
      </Pattern>
      <LinearGradient id="fade" x1="0" y1="0" x2="0" y2="1">
        <Stop offset="0" stopColor={colors.bg} stopOpacity={0} />
        <Stop offset="0.6" stopColor={colors.bg} stopOpacity={1} />
      </LinearGradient>
    </Defs>
    <Rect width="100%" height="100%" fill="url(#katli)" />
    <Rect width="100%" height="100%" fill="url(#fade)" />
  </Svg>
);
