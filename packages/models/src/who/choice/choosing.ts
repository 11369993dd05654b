import type { By } from '#packages/contracts'
import type { Ledger } from '../../ledger/types.ts'
import type { Library } from '../../library/types.ts'
import type { Providers } from '../../providers/types.ts'
import type { HelperInfo, HelperState, Refusal, RoleRow, Worker, WorkerFrom } from '../types.ts'

/** What the choice and its words read, always as it stands at that moment. */
export interface Choosing {
  library: Library
  ledger: Ledger
  providers: Providers
  helpers(): HelperInfo[]
  helperState(id: string): HelperState
  roleOf(app: string, role: string): RoleRow | undefined
  who(app: string, role: string, by?: By): Worker | Refusal
}

/** A piece of work that somebody is to do: its row, what is wished for it, and who wished it. */
export interface Asked {
  row: RoleRow
  by: By
  from: WorkerFrom
}

export function refusal(refused: string, fix?: string): Refusal {
  return fix ? { refused, fix } : { refused }
}

/** The same work when no coding helper may do it. */
export function withoutHelpers({ row: { helpers: _, ...row }, ...asked }: Asked): Asked {
  return { ...asked, row }
}
