import { createContext } from 'react';
import { createEmitter } from '../turns/createEmitter';

/**
 * Paths of the cache files that a part of the app has read. An error boundary provides the set and deletes these files
 * when that part crashes, because the data that broke it would otherwise be loaded again at every start.
 */
export const UsedCacheFilesContext = createContext<Set<string> | null>(null);

/**
 * Fires when a part of the app has crashed while rendering. Modules with a cache of their own then drop it, as its data
 * may be the cause.
 */
export const onRenderCrash = createEmitter<[]>();
