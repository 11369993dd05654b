import { count } from '#packages/contracts'
import { migrateTerminal } from '../files/migrate-terminal.ts'
import { markClosed, sweepScratch } from '../files/scratch.ts'
import { lab } from '../state/lab.ts'
import { closeAllNow } from './pty/close-all.ts'
import { endLeftPrograms } from './pty/left-programs.ts'
import { playground } from './session/playground.ts'

/** Ends the programs that a crash left running, and throws away what closed tools left. */
export function startPlay(): void {
  const { e, log } = lab()
  if (e.store.memory) return
  const keys = endLeftPrograms()
  if (keys.length > 0) {
    const programs = keys.length === 1 ? 'a program' : `${keys.length} programs`
    log(`lab: ended ${programs} a crash left going: ${keys.join(', ')}`)
  }
  if (migrateTerminal()) log('lab: the shell’s scratch and settings moved to the Terminal’s')
  sweep()
}

/** A full disk keeps it from writing what it swept: the Lab starts all the same. */
function sweep() {
  const { log } = lab()
  try {
    const files = sweepScratch()
    if (files === 0) return
    const words = count(files, 'untitled file')
    log(`lab: cleaned ${words} left in the tools’ scratch since they closed`)
  } catch (error) {
    log('lab: the tools’ scratch wasn’t swept', error)
  }
}

/** Ends all cards’ programs at once. What starts just now is ended too. */
export function closeCards(): void {
  playground().starting.clear()
  closeAllNow()
}

export function stopPlay(): void {
  const { e, log } = lab()
  closeCards()
  if (e.store.memory) return
  try {
    markClosed()
  } catch (error) {
    log('lab: the tools’ scratch wasn’t marked closed', error)
  }
}
