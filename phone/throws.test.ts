import { eachLibrary } from './libraries.ts';

eachLibrary('throws');
