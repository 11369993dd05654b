import { present } from '#packages/contracts'
import { PROGRAM, type ProgramWork, runViewOf } from '#packages/programs'
import { inbox } from '../../bound.ts'
import { checkRun } from '../acting/check-run.ts'
import { declared, whensOf } from '../events/declared-events.ts'
import { whenWords } from '../events/event-words.ts'
import { compileProgram } from '../records/compile-program.ts'
import { gate } from '../records/gate.ts'
import { findRecord, folderOf } from '../records/records.ts'

/** What the maker’s tools do to an automation. `saved` hears of each save. */
export function workOf(id: string, { task, saved }: { task: string; saved(): void }): ProgramWork {
  return {
    program: () => programOf(id),
    compile: compileProgram,
    starts: (trigger) => whenWords(whensOf(trigger), declared()),
    save({ program, ...named }) {
      const files = program === undefined ? undefined : { [PROGRAM]: program }
      const change = present({ ...named, files, by: 'agent' as const })
      const { looked, compiled } = gate().saveWorking(findRecord(id), change)
      return { title: looked.rec.title, changed: looked.changed, compiled }
    },
    async check(parent) {
      const { run, line } = await checkRun(id, { parent })
      const at = `/inbox/automations/${encodeURIComponent(id)}`
      return { line, run: runViewOf(inbox().e, run, { at, line: () => line }) }
    },
    now(words) {
      inbox().e.tasks.update(task, { now: words })
    },
    saved,
  }
}

/** `program.js` as it is written now. */
export function programOf(id: string): string {
  return folderOf(findRecord(id)).readBytes(PROGRAM)?.toString() ?? ''
}
