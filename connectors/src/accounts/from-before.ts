import type { Table } from '#packages/store'
import type { AccountRow, ConnectionRow, ServiceRow } from '../types.ts'
import { accountIdOf, rowId } from './account-id.ts'

/** A service’s one row from the time when it could have only one account. */
interface RowFromBefore extends Omit<Partial<AccountRow>, 'connector' | 'state'> {
  id: string
  connector?: undefined
  state: ConnectionRow['state']
}

/** Gives rows from before accounts the form they have today; their keys are still to be moved. */
export function convertRowsFromBefore(table: Table<ConnectionRow>, now: number) {
  const rows = table.all('connector is null') as unknown as RowFromBefore[]
  table.batch(() => {
    for (const { account: tool, ...row } of rows) {
      const service = row.id
      if (row.state !== 'connected') {
        table.put({ ...row, connector: service } as ServiceRow)
        continue
      }
      const account = accountIdOf(row.who) ?? accountIdOf(tool) ?? service
      table.del(service)
      table.put({
        since: row.at ?? now,
        at: now,
        ...row,
        ...(tool ? { tool } : {}),
        id: rowId(service, account),
        connector: service,
        account,
        moving: service,
      } as AccountRow)
    }
  })
}
