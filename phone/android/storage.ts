import { DatabaseSync } from 'node:sqlite';

/** What stays on the phone when the app is killed. */
export class Storage {
  readonly secure: Map<string, string>;
  readonly files: Map<string, string>;
  /** When each file was last written. */
  readonly written: Map<string, number>;
  /** Whether the phone ends the app while its camera is open, as it does when it is short of memory. */
  isShort = false;
  readonly database = new DatabaseSync(':memory:');

  /**
   * Empty, or a copy of another phone's storage at this moment. What was not completely written is missing.
   */
  constructor(other?: Storage) {
    this.secure = new Map(other?.secure);
    this.files = new Map(other?.files);
    this.written = new Map(other?.written);
    if (other) this.database.deserialize(other.database.serialize());
  }
}
