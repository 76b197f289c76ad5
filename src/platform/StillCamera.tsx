import type { CameraView } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { LiveCamera } from './LiveCamera';
import { answerWithin } from './nativeLibrary';

export type StillCameraHandle = {
  /** Takes a picture at a quality up to 1 and answers its address on the phone; null where there is none. */
  take(quality: number): Promise<string | null>;
};

export type StillCameraProps = {
  ref: Ref<StillCameraHandle>;
  torch?: boolean;
  /** Before this, no picture can be taken. */
  onReady: () => void;
  style?: StyleProp<ViewStyle>;
};

/** A camera that has been taken away by another app answers nothing at all. */
const PATIENCE_MS = 15_000;

/** The back camera's picture, to be kept when somebody says so. Needs the permission. */
export function StillCamera({ ref, torch = false, onReady, style }: StillCameraProps) {
  const camera = useRef<CameraView>(null);
  useImperativeHandle(
    ref,
    () => ({
      async take(quality) {
        const picture = await answerWithin(
          PATIENCE_MS,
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
