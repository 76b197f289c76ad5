/*
 * Shows a URL or the app's own HTML in an iframe that fills its parent, with a spinner on top
 * until the iframe reports its load. Own HTML gets the script ban put in front, so the browser
 * reads it before any script.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { WebPageProps } from './WebPage';

/**
 * Turns off scripts. The iframe's sandbox could do this too, but would also stop videos from starting by themselves.
 */
const NO_SCRIPTS = `<meta http-equiv="Content-Security-Policy" content="script-src 'none'">`;

/**
 * Browsers draw a border around an iframe unless it is set to 0.
 */
const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%', border: 0 } as const;

export function WebPage({ label, source }: WebPageProps) {
  const [isLoading, setLoading] = useState(true);
  return (
    <>
      <iframe
        title={label}
        {...('html' in source ? { srcDoc: NO_SCRIPTS + source.html } : { src: source.url })}
        sandbox="allow-scripts"
        allow="autoplay *"
        onLoad={() => setLoading(false)}
        style={FILL}
      />
      {isLoading && (
        <View style={[StyleSheet.absoluteFill, styles.middle]}>
          <ActivityIndicator accessibilityLabel="Loading…" color="#94A3B8" />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({ middle: { alignItems: 'center', justifyContent: 'center' } });
