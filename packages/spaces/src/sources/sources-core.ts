import { notHereYet } from '../not-here-yet.ts'
import type { SourcesCore, SourcesDeps } from '../types.ts'

export function sourcesCore(_deps: SourcesDeps): SourcesCore {
  return notHereYet('sourcesCore')
}
