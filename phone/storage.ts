import { DatabaseSync } from 'node:sqlite';

/** What stays on the phone when the app is killed. */
export class Storage {
  readonly secure: Map<string, string>;
  readonly files: Map<string, string>;
  /** When each was last written. */
  readonly written: Map<string, number>;
  /** The phone ends the app while its camera is open. */
  isShort = false;
  readonly database = new DatabaseSync(':memory:');

  /** Empty, or as another phone's is at this moment: what is not written to its end is not there. */
  constructor(other?: Storage) {
    this.secure = new Map(other?.secure);
    this.files = new Map(other?.files);
    this.written = new Map(other?.written);
    if (other) this.database.deserialize(other.database.serialize());
  }
}
