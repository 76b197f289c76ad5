import { testEachLibrary } from './libraries.ts';

testEachLibrary('missing');
