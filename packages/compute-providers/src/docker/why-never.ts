import { join } from 'node:path'
import { type DriverWorld, darwinMajor, macosVersion } from '../driver-world.ts'

/** Lima’s machines need the virtualization framework of macOS 13. */
const FIRST_DARWIN = 22

/** The longest socket below Colima’s home: https://lima-vm.io/docs/dev/internals/ */
const LONGEST_SOCKET = '/_lima/colima/ssh.sock.1234567890123456'
/** A path must be shorter than this. */
const SOCKET_ROOM = 104

export const TOO_DEEP =
  'The Tessary’s home is in a place too deep for Lima’s sockets (104 characters at most), so the Tessary can’t keep Docker’s machine there.'

/** Why this system can’t have Docker’s machines at all. */
export function whyNever({ platform, release }: DriverWorld): string | undefined {
  if (platform === 'linux') return undefined
  if (platform === 'win32') {
    return 'Machines on this computer aren’t made on Windows yet: Docker there runs inside WSL 2, which the Tessary doesn’t drive yet.'
  }
  if (platform !== 'darwin') return 'Machines on this computer aren’t made on this system.'
  if (darwinMajor(release) >= FIRST_DARWIN) return undefined
  return `Docker’s machines here need macOS 13 or later (Apple’s Virtualization framework, which Lima uses); this computer has macOS ${macosVersion(release)}.`
}

/** Colima’s home would hold sockets whose paths are too long for the system. */
export function isTooDeep(home: string): boolean {
  return Buffer.byteLength(join(home, 'colima') + LONGEST_SOCKET) >= SOCKET_ROOM
}
