import type { ViewProps } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

const SIDES = ['left', 'right'] as const;

/**
 * A view whose content stays clear of the navigation buttons and the camera of a phone that is held sideways, which are
 * at its left and right then.
 */
export const SidewaysSafeView = (view: ViewProps) => <SafeAreaView edges={SIDES} {...view} />;
