import { type BarcodeType, Camera } from 'expo-camera';
import { useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { appState } from './appState';
import { codeText } from './codeText';
import { LiveCamera } from './LiveCamera';
import { hasLibrary } from './nativeLibrary';

export type CodeKind = 'ean13' | 'ean8' | 'upc_a' | 'upc_e' | 'code128' | 'code39' | 'qr' | 'itf14';

export type CameraPermission = ReturnType<typeof useCameraPermission>;

type Answer = { granted: boolean; canAskAgain: boolean };

const REFUSED: Answer = { granted: false, canAskAgain: true };

/** A phone that cannot say has no camera for the app. */
const permissionOf = async (ask: (library: typeof Camera) => Promise<Answer>): Promise<Answer> =>
  hasLibrary('ExpoCamera') ? ask(Camera).catch(() => REFUSED) : REFUSED;

export function useCameraPermission() {
  const [permission, setPermission] = useState<Answer | null>(null);
  useEffect(() => {
    const look = () =>
      void permissionOf((library) => library.getCameraPermissionsAsync()).then(setPermission);
    look();
    // It may have been changed in the system's settings meanwhile.
    return appState.subscribe((inFront) => {
      if (inFront) look();
    });
  }, []);
  return {
    /** Null until the phone has said so, shortly after the first look. */
    granted: permission?.granted ?? null,
    /** Refused for good: the system no longer asks, only its settings can change it. */
    blocked: permission?.granted === false && !permission.canAskAgain,
    /** Asks the person and answers whether the camera may be used. */
    async ask() {
      const answer = await permissionOf((library) => library.requestCameraPermissionsAsync());
      setPermission(answer);
      return answer.granted;
    },
  };
}

export type CodeCameraProps = {
  kinds: CodeKind[];
  torch?: boolean;
  /** Called for each sighting, many times a second while a code stays in view. */
  onCode: (code: string) => void;
  style?: StyleProp<ViewStyle>;
};

/** The back camera's picture, in which codes are looked for. Needs the permission. */
export function CodeCamera({ kinds, torch = false, onCode, style }: CodeCameraProps) {
  return (
    <LiveCamera
      style={style}
      enableTorch={torch}
      barcodeScannerSettings={{ barcodeTypes: kinds satisfies BarcodeType[] }}
      onBarcodeScanned={({ data, type }) => onCode(codeText(data, type))}
    />
  );
}
