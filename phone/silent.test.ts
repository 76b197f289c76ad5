import { eachLibrary } from './libraries.ts';

eachLibrary('silent');
