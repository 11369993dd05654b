import type { PlaySession } from '../../types/play.ts'
import { isOneOff } from '../play-tools.ts'
import { playground } from './playground.ts'

/** The tools whose own card is open. */
export function aliveTools(): string[] {
  return openCards()
    .filter(({ experiment }) => experiment === undefined)
    .map(({ tool }) => tool)
}

/** The keys of experiments’ open cards. */
export function aliveCards(): string[] {
  return openCards()
    .filter(({ experiment }) => experiment !== undefined)
    .map(({ key }) => key)
}

function openCards(): PlaySession[] {
  const sessions = [...playground().sessions.values()]
  return sessions.filter(({ key, state }) => state === 'open' && !isOneOff(key))
}
