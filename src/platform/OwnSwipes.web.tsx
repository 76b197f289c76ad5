/** The browser's pager sees for itself where a finger has landed. */
export { View as OwnSwipes } from 'react-native';
