import { cardOrThrow, present, type Thing, type UseAnswer } from '#packages/contracts'
import { code } from '../bound.ts'
import { projects } from '../projects/projects.ts'

/** Starts a session with a thing that another app hands over. */
export async function take(
  thing: Thing,
  { project = '', request = '' }: { project?: string; request?: string } = {},
): Promise<UseAnswer> {
  const { e, projects: rows } = code()
  // One that was taken out isn’t replaced by another: the start refuses it.
  const into = rows.get(project) ?? projects()[0]
  if (!into) {
    return { said: 'Open a folder in Code first, then hand it over again.', open: '#/code' }
  }
  const refs = [thing.id]
  const input = { project: into.id, request: request.trim() || wordsFor(thing), refs }
  const card = await e
    .dispatch('code.change', input, { origin: 'app', app: thing.app }, { refs })
    .catch(cardOrThrow)
  return present({ said: card.summary, open: card.open })
}

function wordsFor({ kind, title }: Thing): string {
  if (kind === 'page') {
    return `Build the page “${title}” from Design in this project, as it is drawn there. Use the parts and styles the project already has.`
  }
  if (kind === 'message') {
    return `Look into this: “${title}”. If it is a bug, show it in a test first, then fix it.`
  }
  return `Use the ${kind} “${title}” in this project.`
}
