import { present } from '#packages/contracts'
import type { GateLook } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { mustBeOwnPress } from '../asked/own-press.ts'
import { isArmed } from '../automations/arm.ts'
import { approve, putBack, saveByPerson, setTrigger } from '../automations/by-person.ts'
import { changed } from '../bound.ts'
import { threadOpen } from '../places.ts'
import { runOnce } from '../runs/by-hand.ts'
import type { Act } from './types.ts'

/* What only the person’s own press does. */

const EDITOR_LINE = 'Only your editor saves here; the agent changes it in its thread.'
const EDITOR_FIX = 'Say what to change in the thread.'

export const approveIt: Act = ({ space, name, hash, ctx }) => {
  const line = 'Only you can approve an automation, with your own press.'
  mustBeOwnPress(ctx.caller, line, `Open ${space.name} in Spaces and press Approve there.`)
  const { rec, revision } = approve(space.id, name, hash)
  changed(space.id)
  const { title, paused } = rec
  const then = isArmed(rec) ? ' starts on its own' : ' runs when you run it'
  return {
    summary: `Approved “${title}”: revision ${revision.number}${paused ? ', paused' : then}`,
    data: { revision: revision.number },
    open: threadOpen(space.id, name),
  }
}

export const putItBack: Act = ({ space, name, revision, ctx }) => {
  const line = 'Only you can put an automation back, with your own press.'
  mustBeOwnPress(ctx.caller, line, `Open ${space.name} in Spaces and press Put back there.`)
  const { rec, number } = putBack(space.id, name, revision)
  changed(space.id)
  return {
    summary: `Put back revision ${number} of “${rec.title}”`,
    open: threadOpen(space.id, name),
  }
}

export const runIt: Act = async ({ space, name, ctx }) => {
  const line = 'Only you run an automation by hand, with your own press.'
  mustBeOwnPress(ctx.caller, line, `Open ${space.name} in Spaces and press Run once now there.`)
  const { record, run } = await runOnce(space.id, name, { parent: ctx.run.id })
  changed(space.id)
  return {
    summary: `Running “${record.title}” once${run.working ? ', its working copy' : ''}`,
    data: { space: space.id, automation: name, run: run.id },
    open: `#/logs/run/${run.id}`,
  }
}

export const saveIt: Act = ({ space, name, files = {}, ctx }) => {
  mustBeOwnPress(ctx.caller, EDITOR_LINE, EDITOR_FIX)
  return savedCard(saveByPerson(space.id, name, files))
}

export const startItOtherwise: Act = ({ space, name, trigger = null, ctx }) => {
  mustBeOwnPress(ctx.caller, EDITOR_LINE, EDITOR_FIX)
  const { source, every, webhook } = trigger ?? {}
  const newTrigger = trigger && present({ source, every, webhook: webhook || undefined })
  return savedCard(setTrigger(space.id, name, newTrigger))
}

function savedCard({ rec, changed: changes }: GateLook<SpaceAutomation>) {
  const { space, name, title } = rec
  changed(space)
  return {
    summary:
      changes.length > 0
        ? `Changed “${title}”. Not approved until you approve it.`
        : `Nothing changed in “${title}”`,
    data: { space, automation: name, changes: rec.changes },
    open: threadOpen(space, name),
  }
}
