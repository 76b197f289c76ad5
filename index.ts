// First of all: the letters are on their way while the rest is read.
import './src/foundation/look/firstFaces';
import { registerRootComponent } from 'expo';
import App from './src/shell/Root';

registerRootComponent(App);
