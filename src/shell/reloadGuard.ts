export { mayReload, useReloadGuard } from '../foundation/reloadGuard';
