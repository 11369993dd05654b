import type { CallFailure } from '#packages/contracts'
import type { Events } from '#packages/events'
import { makeId, type Store, type Table } from '#packages/store'
import { sortable } from './reading.ts'
import type { Runs } from './types.ts'

/** The tool calls of agents’ turns that failed, kept whole for Logs. */
export function callFailures(
  table: Table<CallFailure>,
  { store, events }: { store: Store; events: Events },
): Pick<Runs, 'callFailed' | 'gotRound' | 'callFailures'> {
  return {
    callFailed(fields) {
      const failure = table.put({ id: makeId('fail'), at: store.now(), ...fields })
      events.emit({ kind: 'app', app: 'logs', what: 'failures' })
      return failure
    },
    gotRound(run, got) {
      const open = "run = ? and json_extract(json, '$.got') is null"
      table.batch(() => {
        for (const failure of table.all(open, [run])) table.put({ ...failure, got })
      })
    },
    callFailures: (time = 0) => table.find('at >= ?', [sortable(time)], 'at desc, rowid desc', -1),
  }
}
