import { isAccessDeniedError, isRefusal } from '../requests/failures';
import { getUser } from './session';

/**
 * Whether a request may have failed because the user lacks a permission. Some back offices use status 200 then, as for
 * any other refusal. Only the owner certainly has all permissions.
 */
export const mayLackPermission = async (error: unknown): Promise<boolean> =>
  isAccessDeniedError(error) ||
  (isRefusal(error) && error.status === 200 && (await getUser())?.role !== 'owner');
