/** The downloader can’t list a page; `detail` is what it said. */
export class Refused extends Error {
  say: { line: string; fix: string }
  detail: string | undefined

  constructor(say: Refused['say'], detail?: string) {
    super(say.line)
    this.name = 'Refused'
    this.say = say
    this.detail = detail
  }
}
