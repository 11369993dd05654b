import { problemOf } from '#packages/contracts'
import { isSideKey } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import { hashOfTab } from '../tabs/address.ts'
import { toolTurn } from '../tabs/tool-turn.ts'
import { shortOf } from '../turns/short-of.ts'
import { turnIn } from '../turns/turn-in.ts'
import type { TurnAsk } from '../types/turns.ts'
import { endTask, type WorkEnd } from './end-task.ts'

const IN_EXPERIMENT = {
  stopped: 'Stopped. What it did so far stays in the experiment.',
  silent: 'Lab answered in the experiment',
}
const BESIDE_TAB = { stopped: 'Stopped.', silent: 'Lab answered beside the tool' }

/** One turn of an experiment, or beside a tab, to the end of its task and run. A failure ends them too. */
export async function turnTask(key: string, ask: TurnAsk & { task: string }) {
  const { task, run } = ask
  await endTask({ key, task, run, open: hashOfTab(key) }, await endOfTurn(key, ask))
}

async function endOfTurn(key: string, ask: TurnAsk): Promise<WorkEnd> {
  const isSide = isSideKey(key)
  const { stopped, silent } = isSide ? BESIDE_TAB : IN_EXPERIMENT
  try {
    const { ended, text, cost } = await (isSide ? toolTurn(key, ask) : turnIn(key, ask))
    if (ended === 'stopped') return { state: 'stopped', summary: stopped, cost }
    return { state: 'done', summary: shortOf(text) || silent, cost }
  } catch (thrown) {
    if (lab().e.runs.isStopped(ask.run)) return { state: 'stopped', summary: stopped }
    const error = problemOf(thrown)
    return { state: 'failed', summary: error.line, error }
  }
}
