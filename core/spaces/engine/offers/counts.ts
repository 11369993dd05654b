import { held } from '../records/claims.ts'
import { tally } from '../records/tally.ts'
import { foundations } from '../sources/foundations.ts'

/** How many sources of each kind a space holds, and how many things, by "<app>|<kind>". */
export function counts(space?: string): {
  kinds: Map<string, number>
  things: Map<string, number>
} {
  if (space === undefined) return { kinds: new Map(), things: new Map() }
  const sources = foundations().sources.list(space)
  return {
    kinds: byWord(sources.map(({ kind }) => kind)),
    things: byWord(held(space).map(({ thing }) => `${thing.app}|${thing.kind}`)),
  }
}

function byWord(words: string[]) {
  return new Map(tally(words).map(({ word, count }) => [word, count]))
}
