import { join } from 'node:path'
import { inTurn, messageOf, parseJson } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import { codeChild } from '#packages/sandbox'
import { own } from '../../graph.ts'
import { recordText, textOf } from '../text.ts'
import type { CodeSteps } from '../types.ts'
import { STOPPED } from '../under-way.ts'
import type { Evaluated } from './child.ts'
import { computeScript, matchScript } from './scripts.ts'

/** A script stops itself after a second, but not while the runtime’s own code works for it. */
const KILL_MS = 2000

/** The most characters of a message that a program’s own code made. */
const MESSAGE_CHARS = 2000

/** Begins the process of one run’s compute and match steps; `signal` ends it as `close` does. */
export function codeSteps(signal?: AbortSignal): CodeSteps {
  const child = codeChild({ script: join(import.meta.dirname, 'child.ts') })
  signal?.addEventListener('abort', child.stop)
  if (signal?.aborted) child.stop()

  /**
   * One script at a time. Its text is made when its turn comes: it holds all that the step reads,
   * and thousands of steps may wait.
   */
  const next = inTurn()
  const evaluate = (makeScript: () => string) => next(() => evaluateNow(makeScript))

  async function evaluateNow(makeScript: () => string): Promise<Evaluated> {
    if (signal?.aborted) throw new Error(STOPPED)
    const answer = await child.ask(makeScript(), KILL_MS)
    if (!('lost' in answer)) return answer.text as Evaluated
    if (answer.lost === 'stopped') throw new Error(STOPPED)
    return answer.lost === 'late' ? 'late' : 'threw:it ran out of memory'
  }

  return {
    async runCompute(source, args) {
      const answer = await evaluate(() => computeScript(source, argsAsJson(args)))
      if (answer === 'late') throw new Error('it ran longer than one second')
      const data = plainValue(answer, 'it')
      return { ended: 'done', data, text: textOf(data) }
    },

    async runMatch({ pattern, flags, fields }, state) {
      const answer = await evaluate(() => matchScript(pattern, flags, textOf(state)))
      if (answer === 'late') throw new Error('its pattern ran longer than one second on this text')
      const match = plainValue(answer, 'its pattern') as Match | null
      const data = Object.fromEntries(
        Object.entries(fields).map(([field, group]) => {
          const text =
            typeof group === 'number' ? match?.groups[group] : own(match?.named ?? {}, group)
          return [field, text ?? null]
        }),
      )
      return { ended: 'done', data, text: recordText(data) }
    },

    close() {
      signal?.removeEventListener('abort', child.stop)
      child.stop()
    },
  }
}

interface Match {
  /** By number, the whole match first; null for one that took no part. */
  groups: (string | null)[]
  named: Record<string, string>
}

function argsAsJson(args: unknown[]): string {
  try {
    return JSON.stringify(args)
  } catch (error) {
    throw new Error(`its arguments are not plain data: ${messageOf(error)}`)
  }
}

function plainValue(said: Evaluated, who: string): unknown {
  if (said.startsWith('threw:')) {
    throw new Error(`${who} threw: ${said.slice('threw:'.length).slice(0, MESSAGE_CHARS)}`)
  }
  const json = said.startsWith('plain:') ? said.slice('plain:'.length) : ''
  if (!isLight(json)) throw new Error('what it returned holds too many lists and records to read')
  const value = parseJson(json)
  if (value !== undefined) return value
  throw new Error('what it returned is not plain data: it must survive a JSON round trip')
}
