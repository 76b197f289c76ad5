import { createContext } from 'react';

/** Whether a component is inside a pager, which would take horizontal drags. */
export const InPager = createContext(false);
