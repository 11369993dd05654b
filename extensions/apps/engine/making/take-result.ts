import { problemOf } from '#packages/contracts'
import { glyphProblem } from '#packages/engine'
import { apps } from '../bound.ts'
import { mineOf } from '../mine/mine.ts'
import { NOT_BEGUN } from '../texts.ts'
import type { LiveTurn } from './live-turns.ts'
import { keepFailure } from './milestones.ts'
import { recordIn } from './record.ts'

/** Reads what a turn made, tells what is wrong with it, and names it. Throws nothing. */
export async function takeResult(turn: LiveTurn, logoBefore?: string) {
  const mine = mineOf()
  await step('not read again', (id) => mine.catchUp(id))
  await step('what is wrong with it wasn’t told', (id) => tellFaults(turn, id, logoBefore))
  await step('not named', (id) => mine.named(id))

  async function step(failure: string, work: (id: string) => unknown) {
    // Removed meanwhile, there is nothing to take.
    const row = mine.at(turn.folder)
    if (!row) return
    try {
      await work(row.id)
      // Each read adds to the thread.
      await turn.reads(async () => {})
    } catch (error) {
      apps().e.log(`${row.id}: ${failure}: ${problemOf(error).line}`)
    }
  }
}

function tellFaults(turn: LiveTurn, id: string, logoBefore = '') {
  const { name, reads, broken, left } = mineOf().get(id)
  const extension = { kind: 'extension', name } as const
  if (broken && broken !== NOT_BEGUN) keepFailure(turn, extension, broken)
  for (const line of left) {
    const [, fn = line, why] = /^([^:\s]+)[:\s]*(.*)$/s.exec(line) ?? []
    keepFailure(turn, { kind: 'function', name: fn }, why)
  }

  const logo = recordIn(turn.folder).seen?.who?.logo
  const wrong = reads && logo && logo !== logoBefore && glyphProblem(logo)
  if (wrong) keepFailure(turn, { ...extension, part: 'logo' }, wrong)
}
