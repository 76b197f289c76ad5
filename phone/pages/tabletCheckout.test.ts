import { testPages } from './testPages.ts';

testPages('on a tablet that lies sideways, with large letters', 'checkout');
