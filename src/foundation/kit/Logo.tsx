import { Image } from 'react-native';
import mark from '../../../assets/pictures/mark.png';

/**
 * The app's logo, a piece of kaju katli with silver leaf. An image and not an icon, because it has to show
 * before the fonts are loaded.
 */
export const Logo = ({ size = 28 }: { size?: number }) => (
  <Image source={mark} fadeDuration={0} aria-hidden style={{ width: size, height: size }} />
);
