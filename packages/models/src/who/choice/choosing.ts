import type { Library } from '../../library/types.ts'
import type { Providers } from '../../providers/types.ts'
import type { HelperInfo, HelperState, Refusal, RoleRow, WhoWords } from '../types.ts'

/** What every step of the choice reads. */
export interface Choosing {
  library: Library
  providers: Providers
  words: WhoWords
  helpers(): HelperInfo[]
  helperState(id: string): HelperState
}

export function refusal(refused: string, fix?: string): Refusal {
  return fix ? { refused, fix } : { refused }
}

/** The row as it is when no coding helper may do its work. */
export function withoutHelpers({ helpers: _, ...row }: RoleRow): RoleRow {
  return row
}
