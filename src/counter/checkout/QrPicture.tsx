import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import { checkoutStyles } from './checkoutStyles';
import { getQrImageUrl } from './upiLink';

type Props = {
  link: string;
  label: string;
  /** Width and height on the screen. */
  size: number;
  /** Width and height of the image that is downloaded. */
  pixels: number;
};

/**
 * The QR code of a payment link. Pass the link as `key` too, so that an earlier link's code is not shown
 * while the new one loads.
 */
export function QrPicture({ link, label, size, pixels }: Props) {
  const [failed, setFailed] = useState(false);
  if (failed) return <QrUnavailable size={size} text="QR ke liye internet chahiye" />;
  return (
    <View style={{ width: size, height: size }}>
      <Photo url={getQrImageUrl(link, pixels)} label={label} whole onError={() => setFailed(true)} />
    </View>
  );
}

/** Explains why there is no UPI id to pay to, and what to do. */
export const noUpiText = (hasBank: boolean): string =>
  hasBank
    ? 'Is account ki UPI ID nahi hai — doosra chuniye'
    : 'Abhi koi bank account nahi hai — owner back office mein jodein';

/** Takes the place of a QR code that cannot be shown, and says why. */
export const QrUnavailable = ({ text, size }: { text: string; size: number }) => (
  <View style={[styles.none, { width: size, minHeight: size }]}>
    <Icon name="alert-circle" size={24} color={colors.textFaint} />
    <Text style={[checkoutStyles.label, { textAlign: 'center' }]}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  none: { alignItems: 'center', justifyContent: 'center', gap: 10, padding: 16 },
});
