import { problemOf } from '#packages/contracts'
import { enqueue } from '#packages/programs'
import { lab } from '../../state/lab.ts'
import type { ExecuteOptions, LabAutomation } from '../../types/automations.ts'
import { host } from '../host.ts'
import { isOn } from '../records/gate.ts'
import { automationWith } from '../records/records.ts'
import { slowDown } from './echoes.ts'
import { execute } from './execute.ts'

/**
 * Has an automation act once those before it are done; resolves when this one is. `why` is asked only
 * then, with the automation as it is by that time: undefined when there is nothing to do any more.
 */
export function act(
  id: string,
  why: (record: LabAutomation) => Omit<ExecuteOptions, 'check' | 'by'> | undefined,
): Promise<void> {
  return new Promise((done) => {
    enqueue(host(), id, async () => {
      try {
        await slowDown(id)
        if (lab().closed.aborted) return
        const record = automationWith(id)
        const options = record && isOn(record) ? why(record) : undefined
        if (record && options) await execute(record, { check: false, by: 'trigger', ...options })
      } catch (error) {
        const { closed, log } = lab()
        if (!closed.aborted) log('lab: an automation didn’t act', problemOf(error).line)
      } finally {
        done()
      }
    })
  })
}
