import { notBuilt } from './not-built.ts'

/** The trimmed text when it is a `thetessary:` link that the window may take. */
export function schemeLinkOf(text: string): string | undefined {
  return notBuilt('schemeLinkOf', text)
}

/** The first such link among a program’s arguments. */
export function schemeLinkIn(args: string[]): string | undefined {
  return notBuilt('schemeLinkIn', args)
}
