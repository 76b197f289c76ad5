/** The back office says no, in words for the person who asked. */
export class Refusal extends Error {
  readonly status: number;
  /** What else stands in the reply, such as who holds an order. */
  readonly details: object;

  constructor(message: string, status = 200, details: object = {}) {
    super(message);
    this.status = status;
    this.details = details;
  }
}
