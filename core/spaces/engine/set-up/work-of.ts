import { present } from '#packages/contracts'
import { PROGRAM, type ProgramWork } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { compile } from '../automations/compile.ts'
import { gate } from '../automations/gate.ts'
import { liveRecord } from '../automations/records.ts'
import { triggerWords } from '../automations/trigger.ts'
import { spaces } from '../bound.ts'
import { checkRun } from '../runs/by-hand.ts'
import { runView } from '../runs/view.ts'
import type { WouldLine } from '../types.ts'

/** What the agent’s tools do to an automation. `saved` hears of each save. */
export function workOf(
  record: SpaceAutomation,
  { task, saved }: { task: string; saved(): void },
): ProgramWork {
  const { id, space, name } = record
  return {
    program: () => programOf(record),
    compile,
    starts: (trigger) => triggerWords(space, trigger),
    save({ program, ...named }) {
      const files = program === undefined ? undefined : { [PROGRAM]: program }
      const change = present({ ...named, files, by: 'agent' as const })
      const { looked, compiled } = gate().saveWorking(liveRecord(id), change)
      return { title: looked.rec.title, changed: looked.changed, compiled }
    },
    async check(parent) {
      const { run, line, would } = await checkRun(space, name, { parent })
      return { line: [line, ...would.map(wouldWords)].join('\n'), run: runView(run) }
    },
    now(words) {
      spaces().e.tasks.update(task, { now: words })
    },
    saved,
  }
}

/** `program.js` as it is written now. */
export function programOf({ id }: Pick<SpaceAutomation, 'id'>): string {
  const home = spaces().files.automations.home(liveRecord(id))
  return home.readBytes(PROGRAM)?.toString() ?? ''
}

function wouldWords({ words, notice }: WouldLine): string {
  if (!notice) return `${words}.`
  const { text, press } = notice
  const button = press ? `, its press “${press.label}” to ${press.link}` : ''
  return `${words}, its text “${text}”${button}.`
}
