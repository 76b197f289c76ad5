export { holdReload, mayReload, useReloadGuard } from '../foundation/reloadGuard';
