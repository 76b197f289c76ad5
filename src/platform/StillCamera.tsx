import type { CameraView } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { LiveCamera } from './LiveCamera';
import { withNativeTimeout } from './nativeLibrary';

export type StillCameraHandle = {
  /** Takes a picture with a quality from 0 to 1. Returns its file URI, or null if no picture was taken. */
  take(quality: number): Promise<string | null>;
};

export type StillCameraProps = {
  ref: Ref<StillCameraHandle>;
  torch?: boolean;
  /** Called when pictures can be taken. */
  onReady: () => void;
  style?: StyleProp<ViewStyle>;
};

/** Without a time-out, taking a picture would never end if another app has taken over the camera. */
const TIMEOUT_MS = 15_000;

/** Live picture of the back camera that takes photos through its ref. Needs the camera permission. */
export function StillCamera({ ref, torch = false, onReady, style }: StillCameraProps) {
  const camera = useRef<CameraView>(null);
  useImperativeHandle(
    ref,
    () => ({
      async take(quality) {
        const picture = await withNativeTimeout(
          TIMEOUT_MS,
          Promise.resolve(camera.current?.takePictureAsync({ quality })),
        );
        return picture?.uri ?? null;
      },
    }),
    [],
  );
  return (
    <LiveCamera
      ref={camera}
      style={style}
      enableTorch={torch}
      animateShutter={false}
      onCameraReady={onReady}
    />
  );
}
