/*
 * Turns touches into the scale and position of a photo. The zoom object does the calculating and
 * remembers the gesture, while three shared values carry its results to the animated style without
 * rendering again.
 */
import { useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { Photo } from '../../platform/Photo';
import { createPhotoZoom, type PhotoView, WHOLE_PHOTO } from './photoZoom';
type Props = { uri: string; onLoad: () => void; onError: () => void };

const SPRING = { damping: 18, stiffness: 180 };

/** A photo that can be zoomed and moved with the fingers. */
export function ZoomableImage({ uri, onLoad, onError }: Props) {
  // The function itself is passed, so React calls it once and the same zoom object lasts through
  // later renders.
  const [zoom] = useState(createPhotoZoom);
  const scale = useSharedValue(WHOLE_PHOTO.scale);
  const x = useSharedValue(WHOLE_PHOTO.x);
  const y = useSharedValue(WHOLE_PHOTO.y);
  // Scale comes first, so the shifts are enlarged too: at scale 2, an x of 30 moves the photo by
  // 60.
  const look = useAnimatedStyle(() => ({
    transform: [{ scale: scale.get() }, { translateX: x.get() }, { translateY: y.get() }],
  }));

  const jump = (sight: PhotoView): void => {
    scale.set(sight.scale);
    x.set(sight.x);
    y.set(sight.y);
  };
  // Undefined means that nothing has to change, as after a single tap.
  const spring = (sight: PhotoView | undefined): void => {
    if (!sight) return;
    scale.set(withSpring(sight.scale, SPRING));
    x.set(withSpring(sight.x, SPRING));
    y.set(withSpring(sight.y, SPRING));
  };
  const end = (): void => spring(zoom.end());

  // Other views asking for the touch are refused, but the system can still take it away, so both
  // endings call `end`.
  return (
    <View
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={() => spring(zoom.start(performance.now()))}
      onResponderMove={({ nativeEvent }: GestureResponderEvent) => jump(zoom.move(nativeEvent.touches))}
      onResponderRelease={end}
      onResponderTerminate={end}
      style={[StyleSheet.absoluteFill, OWN_TOUCHES]}
    >
      <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, look]}>
        <Photo whole first url={uri} label="Photo" onLoad={onLoad} onError={onError} />
      </Animated.View>
    </View>
  );
}

/** Otherwise a browser would zoom the whole page. */
const OWN_TOUCHES: object = { touchAction: 'none' };
