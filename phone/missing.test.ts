import { eachLibrary } from './libraries.ts';

eachLibrary('missing');
