import { type BarcodeType, Camera } from 'expo-camera';
import { useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { appState } from './appState';
import { barcodeAsPrinted } from './barcodeAsPrinted';
import { LiveCamera } from './LiveCamera';
import { hasNativeModule } from './nativeLibrary';

export type CodeKind = 'ean13' | 'ean8' | 'upc_a' | 'upc_e' | 'code128' | 'code39' | 'qr' | 'itf14';

export type CameraPermission = ReturnType<typeof useCameraPermission>;

type Permission = { granted: boolean; canAskAgain: boolean };

const REFUSED: Permission = { granted: false, canAskAgain: true };

/** Treats the permission as refused when the camera library is missing or fails. */
const askCamera = async (ask: (library: typeof Camera) => Promise<Permission>): Promise<Permission> =>
  hasNativeModule('ExpoCamera') ? ask(Camera).catch(() => REFUSED) : REFUSED;

export function useCameraPermission() {
  const [permission, setPermission] = useState<Permission | null>(null);
  useEffect(() => {
    const refresh = () =>
      void askCamera((library) => library.getCameraPermissionsAsync()).then(setPermission);
    refresh();
    // The permission may have been changed in the system settings meanwhile.
    return appState.subscribe((inFront) => {
      if (inFront) refresh();
    });
  }, []);
  return {
    /** Null until the phone has reported the permission, shortly after the first render. */
    granted: permission?.granted ?? null,
    /** Whether the camera is refused and the system no longer asks. Only its settings can then allow the camera. */
    blocked: permission?.granted === false && !permission.canAskAgain,
    /** Shows the system's question and returns whether the camera may be used. */
    async ask() {
      const answer = await askCamera((library) => library.requestCameraPermissionsAsync());
      setPermission(answer);
      return answer.granted;
    },
  };
}

export type CodeCameraProps = {
  kinds: CodeKind[];
  torch?: boolean;
  /** Called each time that a code is detected, many times a second while it stays in view. */
  onCode: (code: string) => void;
  style?: StyleProp<ViewStyle>;
};

/** Live picture of the back camera that reports the barcodes in it. Needs the camera permission. */
export function CodeCamera({ kinds, torch = false, onCode, style }: CodeCameraProps) {
  return (
    <LiveCamera
      style={style}
      enableTorch={torch}
      barcodeScannerSettings={{ barcodeTypes: kinds satisfies BarcodeType[] }}
      onBarcodeScanned={({ data, type }) => onCode(barcodeAsPrinted(data, type))}
    />
  );
}
