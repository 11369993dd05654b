import { inWords, present } from '#packages/contracts'
import type { NodeOf } from '../../graph.ts'
import { hold, holdScript } from '../check/hold.ts'
import { runScript } from '../code/run-script.ts'
import { textOf } from '../text.ts'
import type { StepEnd } from '../types.ts'
import { STOPPED, type Step } from '../under-way.ts'
import { valueAt } from '../values.ts'

/** Runs a script of the program. In a check run it works on a copy and without the internet. */
export async function scriptStep(node: NodeOf<'run'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const { folder, scripts = runScript, scriptWhere, signal, readOnly, dry } = run.options
  const { id, language, file, code, packages, network } = node
  if (folder === undefined) {
    throw new Error("a script runs in its automation's folder, and this run has none")
  }
  if (run.way === 'dry' && (network || !dry?.scripts)) {
    return { ended: 'held', would: holdScript(step, node, (script) => `would run ${script}`) }
  }
  if (run.way === 'check' && network) {
    const would = (script: string) => `would have run ${script} with the internet`
    return { ended: 'held', would: holdScript(step, node, would) }
  }

  const input = (node.input && valueAt(node.input, scope)) ?? null
  const check = run.way !== 'real' || readOnly === true
  const result = await run.inRoom(async () => {
    if (run.stopped()) throw new Error(STOPPED)
    return scripts(
      { node: id, language, file, code, packages, network, input },
      present({ ...scriptWhere, folder, files: run.files, check, signal }),
    )
  })
  const { data, files, printed, held = [] } = result
  const text = printed.trim() || textOf(data)
  const end = { ended: 'done', data: { data, files, printed }, text } as const
  if (run.way === 'real' || held.length === 0) return end
  const would = `would write ${inWords(held)}`
  return { ...end, would: hold(step, { kind: 'files', node: id, files: held, would }) }
}
