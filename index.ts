import { registerRootComponent } from 'expo';
import App from './src/shell/Root';

registerRootComponent(App);
