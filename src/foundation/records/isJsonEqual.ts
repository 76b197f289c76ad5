/**
 * Whether two forms, or parts of them, are equal. Compares their JSON, so the fields must be in the same
 * order.
 */
export const isJsonEqual = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one) === JSON.stringify(other);
