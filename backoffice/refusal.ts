/** The back office says no, in words for the person who asked. */
export class Refusal extends Error {
  readonly status: number;

  constructor(message: string, status = 200) {
    super(message);
    this.status = status;
  }
}
