import type { Call, Paths } from './server.ts';
import type { Staff } from './shop.ts';

/** Thrown when the back office refuses a request. The message is shown to the person who asked. */
export class Refusal extends Error {
  readonly status: number;
  /** Further fields of the reply, such as who has the order. */
  readonly details: object;

  constructor(message: string, status = 200, details: object = {}) {
    super(message);
    this.status = status;
    this.details = details;
  }
}

export const isOwnerOrManager = ({ role }: Staff): boolean => ['owner', 'manager'].includes(role);

/**
 * Refuses the request if the person lacks a right. Some paths do so with 401, the status of an expired login.
 */
export function requirePermission(
  right: string,
  { staff }: Pick<Call, 'staff'>,
  status: 401 | 403 = 403,
): void {
  if (!staff.permissions[right]) throw new Refusal('Your login may not do this.', status);
}

/** Restricts paths to people who have a right. */
export const withPermission = (right: string, paths: Paths, status?: 401 | 403): Paths =>
  Object.fromEntries(
    Object.entries(paths).map(([path, act]) => [
      path,
      (call) => {
        requirePermission(right, call, status);
        return act(call);
      },
    ]),
  );
