import { testEachLibrary } from './libraries.ts';

testEachLibrary('silent');
