import { Pressable, StatusBar, StyleSheet, View } from 'react-native';
import { Photo } from '../../platform/Photo';
import { colors, SCREEN_X } from '../look/tokens';
import { useInsets } from '../look/useInsets';
import { IconButton } from './IconButton';
import { Modal } from './Modal';
import { SoftButton } from './SoftButton';

type Props = {
  url: string;
  /** For screen readers. */
  label: string;
  /** Shows a button that removes the photo from its record. */
  onRemove?: () => void;
  /** A tap on the picture closes it too. Not for pictures that users point at while they read. */
  closesOnTap?: boolean;
  onClose: () => void;
};

/** A picture over the whole screen. */
export function PhotoModal({ url, label, onRemove, closesOnTap = false, onClose }: Props) {
  const insets = useInsets();
  return (
    <Modal transparent animationType="fade" onRequestClose={onClose} avoidKeyboard={false}>
      <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <StatusBar barStyle="light-content" />
        <View style={styles.head}>
          {onRemove && (
            <SoftButton
              icon="trash-2"
              text="Remove"
              color={colors.dangerLineStrong}
              background={colors.glass}
              onPress={onRemove}
            />
          )}
          <View style={styles.gap} />
          <IconButton
            icon="x"
            label="Close photo"
            size={40}
            color={colors.white}
            background={colors.glass}
            onPress={onClose}
          />
        </View>
        <Pressable focusable={false} onPress={closesOnTap ? onClose : undefined} style={styles.picture}>
          <Photo url={url} label={label} whole />
        </Pressable>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  head: { flexDirection: 'row', alignItems: 'center', padding: SCREEN_X },
  gap: { flex: 1 },
  picture: { flex: 1 },
});
