import { createContext } from 'react';

/** Whether a pager lies behind that would take pulls to the side. */
export const InPager = createContext(false);
