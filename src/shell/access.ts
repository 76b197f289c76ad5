/** What a person may do, by permission key; the back office sends numbers or texts. */
export type PermissionMap = Record<string, unknown>;
