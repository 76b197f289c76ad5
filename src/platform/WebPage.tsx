import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import type * as Library from 'react-native-webview';
import { hasLibrary, nativeLibrary } from './nativeLibrary';

const MODULE = 'RNCWebViewModule';
const Web = nativeLibrary<typeof Library>([MODULE], () => require('react-native-webview'));

export type WebPageProps = {
  /** What a screen reader says. */
  label: string;
  /** An address, or a page of the app's own, which runs no scripts. */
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

/** Fills its parent with a web page, whose videos may start by themselves. */
export function WebPage({ label, source }: WebPageProps) {
  if (!hasLibrary(MODULE)) return <Failure />;
  const isOwn = 'html' in source;
  return (
    <Web.WebView<object>
      accessibilityLabel={label}
      source={isOwn ? source : { uri: source.url }}
      javaScriptEnabled={!isOwn}
      mediaPlaybackRequiresUserAction={false}
      // What is on no list is handed to the phone's other apps: everything is listed, and judged here.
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
