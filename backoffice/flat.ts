/** A payload whose fields stand beside `success` in the reply, not below `data`. */
export class Flat {
  readonly fields: object;

  constructor(fields: object) {
    this.fields = fields;
  }
}
