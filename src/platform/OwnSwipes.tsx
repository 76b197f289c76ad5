import { requireNativeView } from 'expo';
import { type ComponentType, useState } from 'react';
import { View, type ViewProps } from 'react-native';
import { hasLibrary } from './nativeLibrary';

/** Packages that came before this view have a plain one in its place. */
const find = (): ComponentType<ViewProps> =>
  hasLibrary('OwnSwipes') ? requireNativeView('OwnSwipes') : View;

/** Around a row that scrolls sideways: pulling the row leaves the pager behind it alone. */
export function OwnSwipes(props: ViewProps) {
  const [NativeView] = useState(find);
  return <NativeView {...props} />;
}
