import { testPages } from './testPages.ts';

testPages('on a small phone with large letters', 'checkout');
