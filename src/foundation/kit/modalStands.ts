import { createContext } from 'react';

/** Whether the modal around a part has come up. What stands in no modal stands anyway. */
export const ModalStands = createContext(true);
