import { type FunctionContext, type FunctionResult, inWords } from '#packages/contracts'
import type { SpaceAutomation } from '#packages/spaces'
import { isOwnPress } from '../asked/own-press.ts'
import { setPaused, setValues, trash } from '../automations/by-person.ts'
import { gate } from '../automations/gate.ts'
import { findRecord } from '../automations/records.ts'
import { changed } from '../bound.ts'
import { spaceOpen, threadOpen } from '../places.ts'
import { keepBy } from '../set-up/picks.ts'
import type { Act } from './types.ts'

/* What agents may do too. What an approved automation sends goes unasked, so it is asked about here. */

const SAID_NO = 'You said no, so it stays as it was.'

export const pauseIt: Act = ({ space, name }) => {
  const { title } = setPaused(space.id, name, true)
  changed(space.id)
  return {
    summary: `Paused “${title}”. It won’t run on its own until you start it again.`,
    open: spaceOpen(space.id),
  }
}

export const resumeIt: Act = async ({ space, name, ctx }) => {
  const looked = gate().look(findRecord(space.id, name))
  // Any other is refused below, so there is nothing to ask.
  if (looked.gate === 'approved') {
    const refused = await refusedCard(looked.rec, ctx, {
      title: (title) => `Start “${title}” again?`,
      label: 'Start',
      why: 'You approved it, so it then runs, sends and changes things without asking you.',
    })
    if (refused) return refused
  }
  const { title } = setPaused(space.id, name, false)
  changed(space.id)
  return { summary: `“${title}” starts on its own again`, open: spaceOpen(space.id) }
}

export const valuesOfIt: Act = async ({ space, name, values = {}, ctx }) => {
  const facts = Object.entries(values).map(([label, value]) => ({
    label,
    value: Array.isArray(value) ? inWords(value.map(String)) : String(value),
  }))
  const refused = await refusedCard(findRecord(space.id, name), ctx, {
    title: (title) => `Give “${title}” these values?`,
    label: 'Use them',
    why: 'You approved it, so it sends and changes things with them without asking you.',
    facts,
  })
  if (refused) return refused
  const { title } = setValues(space.id, name, values)
  changed(space.id)
  return { summary: `“${title}” has its values`, open: threadOpen(space.id, name) }
}

export const trashIt: Act = ({ space, name }) => {
  const { id, title } = trash(space.id, name)
  keepBy(id, undefined)
  changed(space.id)
  return {
    summary: `Moved “${title}” to the trash. What it kept stays in ${space.name}.`,
    open: spaceOpen(space.id),
  }
}

interface Question {
  title(automation: string): string
  /** The words of the yes. */
  label: string
  why: string
  facts?: { label: string; value: string }[]
}

/** Asks the person about a change that they didn’t press; the failed card unless they say yes. */
async function refusedCard(
  record: SpaceAutomation,
  { caller, ask }: FunctionContext,
  { title, label, why, facts = [] }: Question,
): Promise<FunctionResult | undefined> {
  if (isOwnPress(caller) || record.approved === null) return undefined
  const { value } = await ask({
    title: title(record.title),
    answers: [
      { value: 'yes', label, kind: 'go' },
      { value: 'no', label: 'Leave it', kind: 'quiet' },
    ],
    why,
    saidNo: SAID_NO,
    ...(facts.length > 0 && { facts }),
  })
  if (value === 'yes') return undefined
  return { state: 'failed', summary: SAID_NO, error: { line: SAID_NO } }
}
