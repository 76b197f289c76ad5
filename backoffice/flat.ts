/** A reply whose fields stand beside `success` instead of below `data`. */
export class Flat {
  readonly fields: object;

  constructor(fields: object) {
    this.fields = fields;
  }
}
