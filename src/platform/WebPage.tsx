import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import type * as Library from 'react-native-webview';
import { hasNativeModule, nativeLibrary } from './nativeLibrary';

const MODULE = 'RNCWebViewModule';
const Web = nativeLibrary<typeof Library>([MODULE], () => require('react-native-webview'));

export type WebPageProps = {
  label: string;
  /** A URL, or HTML that the app has written itself. Scripts in such HTML do not run. */
  source: { url: string } | { html: string };
};

const Failure = () => (
  <View style={[StyleSheet.absoluteFill, styles.middle, styles.failure]}>
    <Text>This page could not be loaded.</Text>
  </View>
);

const Loader = () => (
  <View style={[StyleSheet.absoluteFill, styles.middle]}>
    <ActivityIndicator accessibilityLabel="Loading…" color="#94A3B8" />
  </View>
);

/** Fills its parent with a web page. Its videos may start by themselves. */
export function WebPage({ label, source }: WebPageProps) {
  if (!hasNativeModule(MODULE)) return <Failure />;
  const isOwn = 'html' in source;
  return (
    <Web.WebView<object>
      accessibilityLabel={label}
      source={isOwn ? source : { uri: source.url }}
      javaScriptEnabled={!isOwn}
      mediaPlaybackRequiresUserAction={false}
      // URLs that are not on this list would open in other apps, so all are allowed here and checked below.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => (isOwn ? /^about:/ : /^(https?|about):/).test(url)}
      nestedScrollEnabled
      startInLoadingState
      renderLoading={Loader}
      renderError={Failure}
      style={styles.page}
      containerStyle={StyleSheet.absoluteFill}
    />
  );
}

const styles = StyleSheet.create({
  page: { backgroundColor: 'transparent' },
  middle: { alignItems: 'center', justifyContent: 'center' },
  failure: { backgroundColor: '#F8FAFC' },
});
