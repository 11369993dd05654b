import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type ComputeDriver, driversOf } from '#packages/compute-providers'
import { isRecord, messageOf, parseJson } from '#packages/contracts'

interface Machine {
  provider: string
  providerId: string
}

/** Takes down the machines that a home made on this computer; tells in lines what became of them. */
export async function leaveHome(
  folder: string,
  drivers: ComputeDriver[] = driversOf({ home: folder }),
): Promise<string[]> {
  const machines = await machinesOf(folder)
  const lines: string[] = []
  for (const driver of drivers) {
    try {
      if (!(await driver.up())) continue
      for (const { provider, providerId } of machines) {
        if (provider === driver.id) lines.push(await removeMachine(driver, providerId))
      }
      const gone = await driver.idle?.({ image: true })
      if (gone) lines.push(gone.said)
    } catch (error) {
      lines.push(`${driver.name}: ${messageOf(error)}`)
    }
  }
  return lines
}

async function removeMachine(driver: ComputeDriver, providerId: string) {
  const { name } = driver
  try {
    await driver.remove(providerId)
    return `${name}: ${providerId} removed`
  } catch (error) {
    return `${name}: ${providerId} wasn’t removed: ${messageOf(error)}`
  }
}

/** Another engine may be writing the file, or there is none. */
async function machinesOf(folder: string): Promise<Machine[]> {
  const file = join(folder, 'extensions/compute/machines.json')
  const json = parseJson(await readFile(file, 'utf8').catch(() => ''))
  const rows: unknown = isRecord(json) ? json.machines : undefined
  return Array.isArray(rows) ? rows.filter(isMachine) : []
}

function isMachine(row: unknown): row is Machine {
  if (!isRecord(row)) return false
  const { provider, providerId } = row
  return typeof provider === 'string' && typeof providerId === 'string' && providerId !== ''
}
