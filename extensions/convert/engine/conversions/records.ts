import { present } from '#packages/contracts'
import { changed, convertState } from '../state/convert-state.ts'
import type { Conversion } from '../types/conversion.ts'

/** The newest that the window shows. */
const NEWEST = 200

const AT_WORK = "state in ('working', 'waiting')"

export function putConversion(conversion: Conversion): Conversion {
  const row = convertState().conversions.put(present(conversion))
  changed('conversions', conversion.id)
  return row
}

/** Changes some fields; an undefined one goes. */
export function patchConversion(id: string, changes: Partial<Conversion>) {
  const conversion = getConversion(id)
  if (conversion) putConversion({ ...conversion, ...changes })
}

export function getConversion(id: string): Conversion | undefined {
  return convertState().conversions.get(id) ?? undefined
}

/** The first file’s, where a batch shares the ticket. */
export function byTicket(ticket: string): Conversion | undefined {
  const [first] = convertState().conversions.find('ticket = ?', [ticket], 'at desc', 1)
  return first
}

/** Those working and waiting, the newest first. */
export function working(): Conversion[] {
  return convertState().conversions.find(AT_WORK, [], 'at desc', -1)
}

/** Those that ended, the newest first. */
export function ended(): Conversion[] {
  return convertState().conversions.find(`not ${AT_WORK}`, [], 'at desc', NEWEST)
}
