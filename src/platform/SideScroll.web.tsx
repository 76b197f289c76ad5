import { ScrollView } from 'react-native';
import type { SideScrollProps } from './SideScroll';

/** The browser's pager sees for itself where a finger has landed. */
export const SideScroll = (props: SideScrollProps) => <ScrollView horizontal {...props} />;
