import { Image } from 'react-native';
import mark from '../../../assets/pictures/mark.png';

/** The app's mark: a piece of kaju katli with its silver leaf. A picture, as it is there before anything else. */
export const Logo = ({ size = 28 }: { size?: number }) => (
  <Image source={mark} fadeDuration={0} aria-hidden style={{ width: size, height: size }} />
);
