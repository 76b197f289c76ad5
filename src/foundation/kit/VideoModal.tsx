import { StatusBar, StyleSheet, View } from 'react-native';
import { WebPage } from '../../platform/WebPage';
import { useInsets } from '../look/useInsets';
import { videoPageHtml } from '../links/videoPageHtml';
import { Modal } from './Modal';
import { SoftButton } from './SoftButton';
import { colors } from '../look/tokens';

type Props = {
  /** The modal is closed while this is empty. */
  url: string;
  onClose: () => void;
};

/** Plays a video over the whole screen. */
export function VideoModal({ url, onClose }: Props) {
  const insets = useInsets();
  return (
    <Modal visible={!!url} animationType="fade" survivesReload onRequestClose={onClose}>
      <View style={styles.page}>
        <StatusBar barStyle="light-content" />
        <WebPage label="Video" source={{ html: videoPageHtml(url, { controls: true }) }} />
        <SoftButton
          icon="x"
          text="Close"
          label="Close video"
          color={colors.white}
          background={colors.shade}
          style={[styles.close, { top: insets.top + 12 }]}
          onPress={onClose}
        />
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  close: { position: 'absolute', right: 12 },
});
