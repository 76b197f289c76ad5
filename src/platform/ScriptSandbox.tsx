import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { WebView as NativePage } from 'react-native-webview';
import type * as Library from 'react-native-webview';
import { hasNativeModule, nativeLibrary } from './nativeLibrary';
import { SCRIPT_SANDBOX_PAGE } from './scriptSandboxPage';

const MODULE = 'RNCWebViewModule';
const Web = nativeLibrary<typeof Library>([MODULE], () => require('react-native-webview'));

export type ScriptSandboxProps = {
  /** Called when the page is ready. All scripts that are passed to `run` share that page. */
  onOpen: (run: (script: string) => void) => void;
  /** Called when a script calls `parent.postMessage(text, '*')`. */
  onMessage: (text: string) => void;
  /** Called when the system has closed the page. Only a new component can run scripts again. */
  onGone: () => void;
};

/** Runs scripts in a hidden page without network or storage. Does nothing in a package without a web view. */
export function ScriptSandbox({ onOpen, onMessage, onGone }: ScriptSandboxProps) {
  const page = useRef<NativePage<object>>(null);
  const run = (script: string): void =>
    page.current?.injectJavaScript(`frame.contentWindow.postMessage(${JSON.stringify(script)}, '*'); true;`);
  if (!hasNativeModule(MODULE)) return null;
  return (
    <View aria-hidden pointerEvents="none" style={styles.box}>
      <Web.WebView<object>
        ref={page}
        source={{ html: SCRIPT_SANDBOX_PAGE }}
        onMessage={({ nativeEvent: { data } }) => (data === 'open' ? onOpen(run) : onMessage(data))}
        onRenderProcessGone={onGone}
        // URLs that are not on this list would open in other apps, so all are allowed here and refused below.
        originWhitelist={['*']}
        onShouldStartLoadWithRequest={({ url }) => url.startsWith('about:')}
        domStorageEnabled={false}
        cacheEnabled={false}
        thirdPartyCookiesEnabled={false}
        // Ignores the phone's font size, because labels must be drawn at their real size.
        textZoom={100}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { position: 'absolute', width: 1, height: 1, opacity: 0 } });
