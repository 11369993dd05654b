import { chmodSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { badInput } from '#packages/contracts'
import { writePrivate } from '#packages/store/light.ts'
import type { Hand } from './types.ts'

/*
 * A machine’s secrets reach its engine in a file of a folder that both sides see. The engine reads
 * it once and removes it, so it is written again before each start.
 */

/** Where the hand folder lies in a container. The image’s `TESSARY_HAND` is the file in it. */
export const HAND_MOUNT = '/run/tessary-hand'
export const HAND_FILE = 'hand.json'

const OWNER_ONLY = 0o700
/** How much of a name that isn’t one is repeated. */
const SHOWN_NAME = 40

/** Writes a machine’s hand, and gives the two arguments that mount it. */
export function handOver(home: string, id: string, hand: Hand): [string, string] {
  for (const [name, value] of Object.entries(hand)) {
    if (!/^[A-Za-z_][A-Za-z0-9_]*$/.test(name)) {
      throw badInput(`“${name.slice(0, SHOWN_NAME)}” isn’t a name a machine’s secret can have.`)
    }
    if (typeof value !== 'string' || /[\r\n]/.test(value)) throw badInput(`${name} isn’t one line.`)
  }
  const folder = handFolder(home, id)
  mkdirSync(folder, { recursive: true, mode: OWNER_ONLY })
  chmodSync(folder, OWNER_ONLY)
  writePrivate(join(folder, HAND_FILE), JSON.stringify(hand))
  return ['-v', `${folder}:${HAND_MOUNT}`]
}

/** Removes a machine’s hand with its folder: once no container mounts it any more. */
export function dropHand(home: string, id: string): void {
  rmSync(handFolder(home, id), { recursive: true, force: true })
}

/**
 * Takes back a hand that no engine came to read: token and key stand there in clear. The folder
 * stays, or a provider that starts the container by itself would make one that belongs to root.
 */
export function takeBackHand(home: string, id: string): void {
  rmSync(join(handFolder(home, id), HAND_FILE), { force: true })
}

function handFolder(home: string, id: string) {
  if (!/^[A-Za-z0-9][\w.-]*$/.test(id)) throw badInput('That isn’t a machine of this computer.', id)
  return join(home, 'compute', 'hands', id)
}
