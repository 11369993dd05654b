import { isRecord } from '#packages/contracts'
import { type Files, jsonFile } from '#packages/store'
import type { MachineRow } from '../types/machine.ts'
import type { Machines } from '../types/state.ts'

/**
 * machines.json in a folder. It is read anew at each call, and one that can’t be read now is never
 * taken for an empty one: the containers in it would be nobody’s.
 */
export function machinesFile(folder: Files): Machines {
  const file = jsonFile(folder, 'machines.json', machinesIn)
  const all = () => file.read()?.machines ?? []
  const write = (machines: MachineRow[]) => file.write({ machines })

  return {
    all,
    get: (id) => all().find((row) => row.id === id),
    put(...rows) {
      const machines = all()
      for (const row of rows) {
        const place = machines.findIndex(({ id }) => id === row.id)
        machines.splice(place < 0 ? machines.length : place, 1, row)
      }
      write(machines)
    },
    del: (id) => write(all().filter((row) => row.id !== id)),
  }
}

function machinesIn(json: unknown): { machines: MachineRow[] } | undefined {
  if (!isRecord(json) || !Array.isArray(json.machines)) return undefined
  return json.machines.every(isMachine) ? { machines: json.machines } : undefined
}

function isMachine(row: unknown): row is MachineRow {
  return (
    isRecord(row) && [row.id, row.provider, row.state].every((text) => typeof text === 'string')
  )
}
