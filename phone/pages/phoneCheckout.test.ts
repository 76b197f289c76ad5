import { testPages } from './testPages.ts';

testPages('on a phone', 'checkout');
