import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { SoftButton } from '../foundation/kit/SoftButton';
import { SCREEN_X } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { Photo } from '../platform/Photo';

type Props = {
  url: string;
  /** Takes the picture off the bill. */
  onRemove?: () => void;
  onClose: () => void;
};

/** The picture of a supplier's bill, whole. */
export function BillPhotoViewer({ url, onRemove, onClose }: Props) {
  const insets = useInsets();
  return (
    <Modal transparent animationType="fade" onRequestClose={onClose} avoidKeyboard={false}>
      <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <View style={styles.head}>
          {onRemove && (
            <SoftButton
              icon="trash-2"
              text="Remove"
              color="#FCA5A5"
              background="rgba(255, 255, 255, 0.16)"
              onPress={onRemove}
            />
          )}
          <View style={styles.gap} />
          <IconButton
            icon="x"
            label="Close photo"
            size={40}
            color="#FFFFFF"
            background="rgba(255, 255, 255, 0.16)"
            onPress={onClose}
          />
        </View>
        <View style={styles.picture}>
          <Photo url={url} label="Supplier's bill" whole />
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: 'rgba(2, 6, 23, 0.96)' },
  head: { flexDirection: 'row', alignItems: 'center', padding: SCREEN_X },
  gap: { flex: 1 },
  picture: { flex: 1 },
});
