/** A way to a person: their handle, a secret and a mark, and perhaps a tail. */
const LINK =
  /^thetessary:\/\/i\/[a-z0-9._]{3,24}\/?#[A-Za-z0-9_-]{22,}\.[0-9a-f]{32}(~[A-Za-z0-9_-]{0,200})?$/

/** The trimmed text when it is a `thetessary:` link that the window may take. */
export function schemeLinkOf(text: string): string | undefined {
  const link = text.trim()
  return LINK.test(link) ? link : undefined
}

/** The first such link among a program’s arguments. */
export function schemeLinkIn(args: string[]): string | undefined {
  return args.map(schemeLinkOf).find(Boolean)
}
