import { badInput } from '#packages/contracts'
import { Ids } from '#packages/store/light.ts'
import { handOver } from './hand-over.ts'
import { INNER_PORT } from './images.ts'
import type { MachineAsk } from './types.ts'

/*
 * What a machine’s container is called and started with, the same for every provider.
 */

const LONGEST_SLUG = 32

/**
 * A container’s name, never one that was there before: making a volume that exists succeeds, and
 * undoing a failed machine would then delete another one’s home.
 */
export function newProviderId(name: string): string {
  const slug = name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, LONGEST_SLUG)
    .replace(/^-|-$/g, '')
  return `tessary-${slug || 'machine'}-${Ids.hex(4)}`
}

/** Ids come back from a file that people can edit, and become arguments of a program. */
export function checkProviderId(id: string): void {
  if (!isMachine(id) || !/^[\w.-]+$/.test(id)) {
    throw badInput('That isn’t a machine of this computer.', id)
  }
}

export function isMachine(container: string): boolean {
  return container.startsWith('tessary-')
}

/** The volume that holds a machine’s home. */
export function volumeOf(providerId: string): string {
  return `${providerId}-home`
}

export function checkPort(port: number): void {
  if (Number.isInteger(port) && port > 0 && port < 65_536) return
  throw badInput('That isn’t a port a machine can have.', String(port))
}

/** Where a machine’s engine is reached. */
export function doorAt(port: number): string {
  return `http://127.0.0.1:${port}`
}

/**
 * Writes the hand, and gives the arguments that run the machine. The values of its environment
 * aren’t among them: they reach it through the environment of the program that is run.
 */
export function runArguments(
  providerId: string,
  ask: MachineAsk,
  { home, image, room }: { home: string; image: string; room: string[] },
): string[] {
  return [
    ...['run', '-d', '--name', providerId, ...room],
    ...['-v', `${volumeOf(providerId)}:/data`, ...handOver(home, providerId, ask.hand)],
    ...['-p', `127.0.0.1:${ask.port}:${ask.env.TESSARY_PORT || INNER_PORT}`],
    ...['-l', 'tessary=machine', ...Object.keys(ask.env).flatMap((name) => ['-e', name])],
    image,
  ]
}
