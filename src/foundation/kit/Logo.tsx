import Svg, { Path, Rect } from 'react-native-svg';
import { colors } from '../look/tokens';

/** The app's mark: a piece of kaju katli with its silver leaf. */
export const Logo = ({ size = 28 }: { size?: number }) => (
  <Svg width={size} height={size} viewBox="0 0 28 28" aria-hidden>
    <Rect width={28} height={28} rx={8} fill={colors.primary} />
    <Path d="M14 4.5 L21.5 14 L14 23.5 L6.5 14 Z" fill="#FFFFFF" />
    <Path d="M14 4.5 L14 23.5 L6.5 14 Z" fill={colors.primary} fillOpacity={0.16} />
    <Path d="M14 10.2 L17 14 L14 17.8 L11 14 Z" fill="#F59E0B" />
  </Svg>
);
