import { present } from '#packages/contracts'
import type { KeyedJson } from '#packages/store'
import type { ProgramRecord } from '#packages/workflow'
import type { Approval, GateHost } from '../types.ts'

/** What the person decides of an automation, and what follows from it. */
const DECIDED = ['approved', 'approvedAt', 'trigger', 'values', 'paused', 'cutOff'] as const

/** What the app’s state keeps of one automation. */
interface StateEntry {
  revision?: number
  hash?: string
  decided?: Record<string, unknown>
}

/** See `decidedParts`. */
export interface DecidedParts<Rec extends ProgramRecord> {
  approvals: GateHost['approvals']
  /** The record with what the person decided, whatever its file says of that. */
  of(record: Rec): Rec
  keep(record: Rec): Rec
  forget(id: string): void
  /** Whether the person’s approval stands for this revision, and the automation is on. */
  cover(record: Rec, revision: number | null): boolean
}

/**
 * Keeps in the app’s state what only the person decides of its automations: the approval, the values,
 * whether one is on. The record in an automation’s folder has it too, but any program may write
 * there, so its file is read for this once alone, when the state doesn’t know it yet.
 */
export function decidedParts<Rec extends ProgramRecord>(
  state: KeyedJson,
  { keyOf, also = [] }: { keyOf(id: string): string; also?: (keyof Rec & string)[] },
): DecidedParts<Rec> {
  const fields: string[] = [...DECIDED, ...also]
  const entryOf = (id: string) => state.get<StateEntry>(keyOf(id), {})

  function approvalOf(id: string): Approval | undefined {
    const { revision, hash } = entryOf(id)
    return revision === undefined || hash === undefined ? undefined : { revision, hash }
  }

  function keep(record: Rec): Rec {
    const entry = entryOf(record.id)
    const entries = Object.entries(record).filter(([field]) => fields.includes(field))
    const decided = present(Object.fromEntries(entries.sort(byName)))
    // Each write writes all that the app remembers.
    if (JSON.stringify(decided) !== JSON.stringify(entry.decided)) {
      state.set(keyOf(record.id), { ...entry, decided })
    }
    return record
  }

  return {
    approvals: {
      get: approvalOf,
      set: (id, approval) => state.set(keyOf(id), { ...entryOf(id), ...approval }),
    },
    of(record) {
      const { decided } = entryOf(record.id)
      if (!decided) return keep(record)
      const others = Object.entries(record).filter(([field]) => !fields.includes(field))
      return { ...Object.fromEntries(others), ...decided } as Rec
    },
    keep,
    forget: (id) => state.del(keyOf(id)),
    cover: ({ id, paused, trashed }, revision) =>
      !paused && !trashed && revision !== null && approvalOf(id)?.revision === revision,
  }
}

function byName([one]: [string, unknown], [other]: [string, unknown]) {
  return one < other ? -1 : 1
}
