import { testEachLibrary } from './libraries.ts';

testEachLibrary('throws');
