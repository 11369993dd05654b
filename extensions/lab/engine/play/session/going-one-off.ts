import { missing, TessaryError } from '#packages/contracts'
import type { PlaySession } from '../../types/play.ts'
import { playground } from './playground.ts'

/** Throws for a program that runs once and doesn’t any more: nothing starts it again but its maker. */
export function goingOneOff(key: string): PlaySession {
  const session = playground().sessions.get(key)
  if (session?.state === 'open') return session
  const { what, how, again } = oneOffWords(key)
  if (!session) throw missing(`No ${what} is going: ${how}.`)
  const code = session.exit?.code ?? undefined
  const exit = code === undefined ? '' : ` (exit ${code})`
  throw new TessaryError(`The ${what} ended${exit}: ${again}.`, { status: 409 })
}

function oneOffWords(key: string) {
  const [kind, id] = key.split(/:(.*)/s)
  if (kind === 'env') {
    return {
      what: `change to ${id}’s packages`,
      how: 'lab.add_package and lab.remove_package start one',
      again: 'lab.add_package or lab.remove_package runs one again',
    }
  }
  if (kind === 'file') {
    const how = 'lab.send_file runs one'
    return { what: `file of ${id}’s`, how, again: how }
  }
  return {
    what: `install of ${id}`,
    how: 'lab.make_install starts one',
    again: 'lab.make_install runs it again',
  }
}
