export { useWindowDimensions as usePageDimensions } from 'react-native';
