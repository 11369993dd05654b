import { setTimeout as sleep } from 'node:timers/promises'
import { lab } from '../../state/lab.ts'
import { livingNow, probe } from '../../state/processes.ts'
import type { Pty } from '../../types/pty.ts'
import { familyOf, frontOf, groupsOf } from './family.ts'

const LOOK_MS = 50

/**
 * Ends a card’s program and all groups on its terminal. After the grace the program is killed, and who
 * has the terminal; what the person lets run on without one (`nohup`) stays.
 */
export async function hangUp(pty: Pty, grace: number): Promise<void> {
  const began = performance.now()
  const own = pty.pid()
  const family = await familyOf(pty.tty())
  const front = frontOf(family, own)
  const atFront = family.filter(({ pgid }) => pgid === front?.pgid)
  const { kill } = probe()
  const killAll = () => {
    pty.signal('SIGKILL')
    if (front && atFront.some(({ pid }) => livingNow(pid))) kill(front.pgid, 'SIGKILL')
  }

  // The engine’s end leaves no time for the grace.
  const { closed } = lab()
  closed.addEventListener('abort', killAll)
  if (closed.aborted) killAll()
  try {
    for (const group of groupsOf(family, own)) kill(group, 'SIGHUP')
    await pty.kill(grace)
    while (performance.now() - began < grace && atFront.some(({ pid }) => livingNow(pid))) {
      await sleep(LOOK_MS)
    }
    killAll()
  } finally {
    closed.removeEventListener('abort', killAll)
  }
}
