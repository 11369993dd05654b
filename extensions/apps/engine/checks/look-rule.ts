/** Something that breaks the kit’s look. */
export interface LookFinding {
  /** Where in the text. */
  at: number
  says: string
}

/** Reads a source whose comments are blank. */
export type LookRule = (code: string) => LookFinding[]

export const PULSE_SAYS = 'while it loads or works, the kit’s pulse, <Pulse> from @tessary/ui'

/** What is wrong with each match of a pattern, at its place. */
export function all(
  code: string,
  pattern: RegExp,
  says: (match: RegExpExecArray) => string[],
): LookFinding[] {
  return [...code.matchAll(pattern)].flatMap((match) =>
    says(match).map((line) => ({ at: match.index, says: line })),
  )
}
