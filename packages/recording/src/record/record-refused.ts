export class RecordRefused extends Error {
  override name = 'RecordRefused'
  readonly why: string[]

  constructor(why: string[]) {
    super(`The recorder won't start: ${why.join('; ')}`)
    this.why = why
  }
}
