import { makeId } from '#packages/store'
import { mark } from '../places/sessions.ts'
import { type AskingTurn, pressOf } from './ask-in-turn.ts'

/** Puts a plain question; gives what the agent is told. */
export async function askQuestion(
  turn: AskingTurn,
  { question: asked, options: offered }: { question?: unknown; options?: unknown },
): Promise<string> {
  const question = typeof asked === 'string' ? asked.trim() : ''
  const options = (Array.isArray(offered) ? offered : [])
    .map((option) => String(option).trim())
    .filter(Boolean)
  if (!question || options.length === 0) {
    return 'error: ask needs a question and its options, a box, or key.'
  }

  const ask = makeId('ask')
  const pressing = pressOf(turn, {
    id: ask,
    title: question,
    answers: options.map((option, index) => ({
      value: option,
      label: option,
      kind: index === 0 ? 'go' : 'plain',
    })),
  })
  mark(turn.experiment, 'lab.ask', question, { ask, question, options })
  const press = await pressing
  if (!press) return 'Not answered: the turn was stopped.'
  const answer = press.label
  mark(turn.experiment, 'lab.ask', `${question} · ${answer}`, { ask, question, options, answer })
  return `The person answered: ${answer}`
}
