import type { Run } from '#packages/contracts'
import type { Table } from '#packages/store'

/** In letters of its JSON. */
const LONGEST = 100_000

export interface LongInput {
  id: string
  input: unknown
}

/**
 * Inputs too long for the rows of runs: a list reads hundreds of those, and needs no input. Such a
 * run has `apart` instead, until it is read by itself.
 */
export function longInputs(table: Table<LongInput>) {
  return {
    /** The run as its row holds it, in the place of what is `stored`. */
    part(run: Run, stored?: Run): Run {
      const { input, apart, ...row } = run
      if (input !== stored?.input) {
        const long = input !== undefined && (JSON.stringify(input)?.length ?? 0) > LONGEST
        if (long) table.put({ id: run.id, input })
        else if (stored?.apart) table.del(run.id)
        return long ? { ...row, apart: true } : { ...row, input }
      }
      return apart ? { ...row, apart } : run
    },
    whole(row: Run): Run {
      return row.apart ? { ...row, input: table.get(row.id)?.input } : row
    },
  }
}
