import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { WebView as NativePage } from 'react-native-webview';
import type * as Library from 'react-native-webview';
import { hasLibrary, nativeLibrary } from './nativeLibrary';
import { SCRIPT_BOX_PAGE } from './scriptBoxPage';

const MODULE = 'RNCWebViewModule';
const Web = nativeLibrary<typeof Library>([MODULE], () => require('react-native-webview'));

export type ScriptBoxProps = {
  /** The box stands, empty. Each script that it is given runs in the same page. */
  onOpen: (run: (script: string) => void) => void;
  /** A script has called `parent.postMessage(text, '*')`. */
  onMessage: (text: string) => void;
  /** The system took the page away. Only a new box runs scripts again. */
  onGone: () => void;
};

/** Runs scripts out of sight, where they reach nothing. Stays shut in a package that has no web view. */
export function ScriptBox({ onOpen, onMessage, onGone }: ScriptBoxProps) {
  const page = useRef<NativePage<object>>(null);
  const run = (script: string): void =>
    page.current?.injectJavaScript(`frame.contentWindow.postMessage(${JSON.stringify(script)}, '*'); true;`);
  if (!hasLibrary(MODULE)) return null;
  return (
    <View aria-hidden pointerEvents="none" style={styles.box}>
      <Web.WebView<object>
        ref={page}
        source={{ html: SCRIPT_BOX_PAGE }}
        onMessage={({ nativeEvent: { data } }) => (data === 'open' ? onOpen(run) : onMessage(data))}
        onRenderProcessGone={onGone}
        // What is on no list is handed to the phone's other apps: everything is listed, and then refused.
        originWhitelist={['*']}
        onShouldStartLoadWithRequest={({ url }) => url.startsWith('about:')}
        domStorageEnabled={false}
        cacheEnabled={false}
        thirdPartyCookiesEnabled={false}
        // Letters in pictures stay as large as they were drawn, whatever size the person reads at.
        textZoom={100}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { position: 'absolute', width: 1, height: 1, opacity: 0 } });
