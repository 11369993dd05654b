import type { NodeOf, SummarizeForm } from '../graph.ts'
import { textOf } from './text.ts'
import type { ChatStep, StepEnd } from './types.ts'

/** The model that summarizes. */
export const SUMMARIZE_MODEL = '@openrouter/scaledown/summarize'

const FORMS: Record<SummarizeForm, string> = {
  'a line': 'one line',
  'a paragraph': 'one paragraph',
  bullets: 'bullet points, one to a line, each starting with "- "',
}

export async function runSummarize(
  node: NodeOf<'summarize'>,
  state: unknown,
  chat: ChatStep,
): Promise<StepEnd> {
  const system =
    `Summarize the input as ${FORMS[node.as]}. Keep the names, numbers and ids it says; never ` +
    'add what it doesn’t say. Answer with the summary alone.'
  const answer = await chat({
    system,
    messages: [{ role: 'user', content: textOf(state) }],
    model: SUMMARIZE_MODEL,
  })
  const cost = answer.cost ?? 0
  const text = answer.text.trim()
  if (text === '') {
    return { ended: 'failed', reason: 'ScaleDown Summarize gave back no words', cost }
  }
  return { ended: 'done', data: { text }, text, cost }
}
