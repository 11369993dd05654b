import type { TestContext } from 'node:test'
import { cardOrThrow } from '#packages/contracts'
import { labWith } from '../../play/settings/test-lab.ts'
import { lab } from '../../state/lab.ts'
import type { LabOptions } from '../../types/state.ts'
import { inTurnOf } from '../test-call.ts'

type Tools = Awaited<ReturnType<typeof toolsOf>>

/** With an experiment whose agent is at work: its calls are those of `call`. */
export function inTurn(t: TestContext, work: (tools: Tools) => unknown, options: LabOptions = {}) {
  return labWith(t, options, async (root) => work(await toolsOf(root)))
}

async function toolsOf(root: string) {
  const { e } = lab()
  const turn = await inTurnOf('Does rain cut sales?')
  const call = (name: string, input: object, caller = turn.caller) =>
    e.dispatch(`lab.${name}`, input, caller).catch(cardOrThrow)
  return {
    ...turn,
    e,
    root,
    call,
    /** Answers what the call asks. */
    async answering(answer: string, name: string, input: object, caller = turn.caller) {
      const calling = call(name, input, caller)
      while (e.asks.waiting().length === 0) await new Promise(setImmediate)
      const [ask] = e.asks.waiting()
      e.asks.answer(ask?.id ?? '', answer)
      return { ask, card: await calling }
    },
  }
}
