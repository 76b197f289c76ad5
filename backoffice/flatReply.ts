/** A reply whose fields stand beside `success` instead of below `data`. */
export class FlatReply {
  readonly fields: object;

  constructor(fields: object) {
    this.fields = fields;
  }
}
