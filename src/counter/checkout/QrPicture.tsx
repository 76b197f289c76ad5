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
  /** The sides of the square it stands in. */
  size: number;
  /** How finely it is drawn. */
  pixels: number;
};

/** The QR code of a payment link. Give it the link as its key: another one's code must not stand meanwhile. */
export function QrPicture({ link, label, size, pixels }: Props) {
  const [failed, setFailed] = useState(false);
  if (failed) return <NoQr size={size} text="QR ke liye internet chahiye" />;
  return (
    <View style={{ width: size, height: size }}>
      <Photo url={getQrImageUrl(link, pixels)} label={label} whole onError={() => setFailed(true)} />
    </View>
  );
}

/** What to do where no code can be drawn, as there is nobody to pay to. */
export const noUpiText = (hasBank: boolean): string =>
  hasBank
    ? 'Is account ki UPI ID nahi hai — doosra chuniye'
    : 'Abhi koi bank account nahi hai — owner back office mein jodein';

/** Says why there is no code to scan. */
export const NoQr = ({ text, size }: { text: string; size: number }) => (
  <View style={[styles.none, { width: size, height: size }]}>
    <Icon name="alert-circle" size={24} color={colors.textFaint} />
    <Text style={[checkoutStyles.label, { textAlign: 'center' }]}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  none: { alignItems: 'center', justifyContent: 'center', gap: 10, padding: 16 },
});
