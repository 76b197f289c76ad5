import { Image, StyleSheet, View, type ViewInstance } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { useFirstLayout } from '../../foundation/kit/scrollIntoView';

type Props = {
  /** In base64. */
  picture: string;
  name: string;
  /**
   * Called when the preview was laid out. It is below the form and out of sight until the page scrolls to it.
   */
  onPlaced: (part: ViewInstance) => void;
};

/** A parcel's label as it will be printed. */
export const LabelPicture = ({ picture, name, onPlaced }: Props) => (
  <View {...useFirstLayout(onPlaced)}>
    <Panel title="Preview">
      <Image
        accessibilityLabel={`Label for ${name}`}
        source={{ uri: `data:image/png;base64,${picture}` }}
        resizeMode="contain"
        style={styles.picture}
      />
    </Panel>
  </View>
);

const styles = StyleSheet.create({ picture: { width: '100%', aspectRatio: 100 / 150 } });
