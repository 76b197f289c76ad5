import { testPages } from './testPages.ts';

testPages('on a phone that is held sideways', 'checkout');
