import { ScrollView } from 'react-native';
import type { SideScrollProps } from './SideScroll';

/** The browser's pager itself ignores touches on something that scrolls sideways. */
export const SideScroll = (props: SideScrollProps) => <ScrollView horizontal {...props} />;
