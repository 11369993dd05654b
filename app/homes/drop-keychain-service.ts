import { execFile } from 'node:child_process'

const FIRST_SERVICE = 'The Tessary'
const WAIT_MS = 10_000

/** Deletes all that a Mac’s Keychain keeps under the service; answers how many items that were. */
export async function dropKeychainService(service: string): Promise<number> {
  if (service === FIRST_SERVICE) throw new Error('The first home’s keys are never dropped.')
  let count = 0
  while (await deleteItem(service)) count++
  return count
}

/** The tool deletes one item at a time, and fails when there is none. */
function deleteItem(service: string) {
  const args = ['delete-generic-password', '-s', service]
  return new Promise<boolean>((done) => {
    execFile('security', args, { timeout: WAIT_MS }, (error) => done(!error))
  })
}
