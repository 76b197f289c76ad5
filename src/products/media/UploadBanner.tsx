import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { photoCountText, usePhotoUploads } from './photoUploads';

/** Shows the progress of an upload, and for a moment that it has finished. */
export function UploadBanner() {
  const { progress, uploaded } = usePhotoUploads();
  if (progress) {
    const { nth, count } = progress;
    return (
      <View style={styles.banner} accessibilityLiveRegion="polite">
        <View style={styles.line}>
          <ActivityIndicator size="small" color={colors.primary} />
          <Text style={styles.text}>
            Uploading photo {nth} of {count}…
          </Text>
        </View>
        <View
          accessibilityRole="progressbar"
          aria-valuemin={0}
          aria-valuemax={count}
          aria-valuenow={nth}
          style={styles.track}
        >
          <View style={[styles.bar, { width: `${Math.round((nth / count) * 100)}%` }]} />
        </View>
      </View>
    );
  }
  return (
    uploaded > 0 && (
      <View style={[styles.banner, styles.line, styles.done]} accessibilityLiveRegion="polite">
        <Icon name="check-circle" size={16} color={colors.successStrong} />
        <Text style={[styles.text, { color: colors.successStrong }]}>
          Successfully uploaded {photoCountText(uploaded)}!
        </Text>
      </View>
    )
  );
}

const styles = StyleSheet.create({
  banner: { gap: 8, paddingHorizontal: SCREEN_X, paddingVertical: 10, backgroundColor: colors.primaryPale },
  done: { backgroundColor: colors.successPale },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  text: { ...type.labelStrong, color: colors.primaryStrong },
  track: { height: 6, borderRadius: 3, overflow: 'hidden', backgroundColor: colors.primaryGround },
  bar: { height: 6, borderRadius: 3, backgroundColor: colors.primary },
});
