import { useWindowDimensions } from 'react-native';

const LOW = 480;

/** Whether the screen is as low as that of a phone that is held sideways. */
export const useIsLowScreen = (): boolean => useWindowDimensions().height < LOW;
