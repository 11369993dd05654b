import { changed, compute } from '../state/compute.ts'
import type { MachineRow } from '../types/machine.ts'
import { keepAwake } from './keep-awake.ts'

/** Changes some of a machine’s fields; nothing when it was removed, or the engine has ended. */
export function changeMachine(id: string, fields: Partial<MachineRow>): void {
  const { machines, closed } = compute()
  const row = closed.aborted ? undefined : machines.get(id)
  if (!row) return
  machines.put({ ...row, ...fields })
  keepAwake()
  changed('machine', id)
}
