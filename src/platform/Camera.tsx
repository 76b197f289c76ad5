import { type BarcodeType, CameraView, useCameraPermissions } from 'expo-camera';
import { useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { appState } from './appState';
import { codeText } from './codeText';

export type CodeKind = 'ean13' | 'ean8' | 'upc_a' | 'upc_e' | 'code128' | 'code39' | 'qr' | 'itf14';

export type CameraPermission = {
  /** Null until the phone has said so, shortly after the first look. */
  granted: boolean | null;
  /** Refused for good: the system no longer asks, only its settings can change it. */
  blocked: boolean;
  /** Asks the person and answers whether the camera may be used. */
  ask(): Promise<boolean>;
};

export function useCameraPermission(): CameraPermission {
  const [permission, request, read] = useCameraPermissions({ get: false });
  const [unreadable, setUnreadable] = useState(false);
  useEffect(() => {
    const look = () => void read().catch(() => setUnreadable(true));
    look();
    // It may have been changed in the system's settings meanwhile.
    return appState.subscribe((inFront) => {
      if (inFront) look();
    });
  }, [read]);
  return {
    granted: permission?.granted ?? (unreadable ? false : null),
    blocked: permission?.granted === false && !permission.canAskAgain,
    ask: async () => (await request()).granted,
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
    <CameraView
      style={style}
      facing="back"
      enableTorch={torch}
      barcodeScannerSettings={{ barcodeTypes: kinds satisfies BarcodeType[] }}
      onBarcodeScanned={({ data, type }) => onCode(codeText(data, type))}
    />
  );
}
