import { cardOrThrow, present, type Thing, type UseAnswer } from '#packages/contracts'
import { PRESS } from '#packages/engine'
import { lab } from '../state/lab.ts'
import type { DataChip } from '../types/tasks.ts'

/** Starts an experiment with a thing of another app. */
export async function useInLab(thing: Thing): Promise<UseAnswer> {
  const { app, kind, title, open } = thing
  if (app === 'lab') return { said: `“${title}” is in Lab`, open }
  const chip = chipFor(thing)
  if (!chip) return { said: `Lab can’t take a ${kind} yet.` }

  const card = await lab()
    .e.dispatch('lab.task', { data: [chip] }, PRESS)
    .catch(cardOrThrow)
  if (card.state === 'failed') {
    return { said: card.error?.line || card.summary || 'Lab couldn’t start it.' }
  }
  return present({ said: card.summary || 'Lab started an experiment', open: card.open })
}

/** The data that a thing stands for; undefined when the Lab can’t take it. */
function chipFor({ id, app, kind, title }: Thing): DataChip | undefined {
  const own = id.slice(id.indexOf(':') + 1)
  if (app === 'studio') {
    return { from: 'library', what: [own], name: `“${title}” from the Library` }
  }
  if (app === 'chat' && kind === 'chat') {
    return { from: 'chat', what: own, name: `the chat “${title}”` }
  }
  if (app === 'models' || kind === 'model') return { name: title, origin: 'Models' }
  return undefined
}
