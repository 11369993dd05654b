import { badInput } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { withSession } from '#packages/programs'
import { lab } from '../../state/lab.ts'
import type { StartedMaking } from '../../types/automations.ts'
import { automationLink } from '../acting/outlets.ts'
import { host } from '../host.ts'
import { AUTOMATION } from '../own-run.ts'
import { makeAutomation } from '../records/change-automation.ts'
import { findAutomation } from '../records/records.ts'
import { maker } from './maker.ts'
import { lookAround } from './surroundings.ts'

/** Whose pick of a model thinks for it. */
export const MAKER = { app: 'lab', role: 'maker' } as const

/**
 * Has the maker write a new automation, or change the one of this id, and doesn’t wait for it. A turn that
 * works on it already hears the words instead. Throws 400, 402 and 404.
 */
export async function startTurn(
  text: string,
  { id, worker: given, run: asked }: { id?: string; worker?: Worker; run?: string } = {},
): Promise<StartedMaking> {
  if (id !== undefined) findAutomation(id)
  const words = text.trim()
  if (!words) throw badInput('Say what should happen, in your words.')
  const { models, runs } = lab().e
  const [worker] = await Promise.all([given ?? models.who.settle(MAKER), lookAround()])
  const steered = id !== undefined && maker().steer(id, words)
  if (steered) return { task: steered.task, id, open: automationLink(id), steered: true }

  const record = id === undefined ? makeAutomation(words) : withSession(host(), findAutomation(id))
  const title =
    id === undefined
      ? `Making an automation: ${words.slice(0, 80)}`
      : `Changing “${record.title}”: ${words.slice(0, 70)}`
  const opening = { app: 'lab', function: AUTOMATION, origin: 'button', what: title } as const
  const run = asked ?? runs.start(opening).id
  const { task } = maker().begin(record, worker, { title, run, words: { text: words } })
  return { task, id: record.id, open: automationLink(record.id) }
}
