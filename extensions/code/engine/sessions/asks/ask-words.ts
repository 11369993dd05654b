import { type AskAnswer, type AskFields, isRecord, present } from '#packages/contracts'
import { type HelperAsk, type HelperQuestion, targetOf } from '#packages/helpers'
import { helperName } from '../../assistants/models.ts'
import type { CodeSession } from '../../types.ts'
import { projectName } from '../task.ts'

/** Begins the value of a question’s choice; its number follows. */
const CHOICE = 'choice-'

/** Asks whether the helper may use a tool. `folder` is where it works. */
export function draftOf(session: CodeSession, event: HelperAsk, folder: string): AskFields {
  const { tool = event.text, input, text } = event
  const target = wholeCommand(input) ?? targetOf(tool, input, folder)
  const ending = /[.!?]$/.test(text) ? '' : '.'
  return {
    title: `Allow ${helperName(session.helper)} to use ${tool}?`,
    sub: `${text}${ending} In ${projectName(session.project)}.`,
    ...(target ? { quote: { who: tool, text: target } } : {}),
    onDevice: true,
    answers: [
      { value: 'yes', label: 'Allow', kind: 'go' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
    saidNo: 'You said no.',
  }
}

/** Puts one of the helper’s own questions. */
export function questionDraftOf(session: CodeSession, question: HelperQuestion): AskFields {
  const { header, choices, multi } = question
  const heading = header ? ` (${header})` : ''
  const hint = multi ? ': pick one, or write the ones you want' : ''
  const facts = choices.flatMap(({ label, description: value }) =>
    value ? [{ label, value }] : [],
  )
  return present({
    title: question.question,
    sub: `${helperName(session.helper)} asks you${heading}${hint}. In ${projectName(session.project)}.`,
    quote: { who: 'Your answer', text: '' },
    facts: facts.length > 0 ? facts : undefined,
    answers: [
      ...choices.map(({ label }, at) => ({ value: CHOICE + at, label, kind: 'plain' as const })),
      { value: 'answer', label: 'Answer', kind: 'edit' },
      { value: 'no', label: 'Don’t answer', kind: 'quiet' },
    ],
    saidNo: 'You didn’t answer.',
  })
}

/** The person’s own words before the choice they pressed; undefined for no answer. */
export function answerTo({ choices }: HelperQuestion, answer: AskAnswer): string | undefined {
  const words = answer.edited?.trim()
  if (words) return words
  if (!answer.value.startsWith(CHOICE)) return undefined
  return choices[Number(answer.value.slice(CHOICE.length))]?.label
}

/** How an answer reads in the thread and on the run’s step. */
export interface AnswerLine {
  line: string
  yes: boolean
}

export function approvalLine({ value, edited }: AskAnswer): AnswerLine {
  if (value === 'yes') return { line: 'You allowed it', yes: true }
  const words = edited?.trim()
  return { line: words ? `You said no: ${words}` : 'You said no', yes: false }
}

export function questionLine(question: HelperQuestion, answer: AskAnswer): AnswerLine {
  const reply = answerTo(question, answer)
  return reply === undefined
    ? { line: 'You didn’t answer', yes: false }
    : { line: `You answered: ${reply}`, yes: true }
}

/** The whole command, line breaks included: who says yes to one line must not allow another. */
function wholeCommand(input: unknown): string | undefined {
  const { command, cmd } = isRecord(input) ? input : {}
  const words = command || cmd
  return Array.isArray(words) ? words.join(' ') : typeof words === 'string' ? words : undefined
}
