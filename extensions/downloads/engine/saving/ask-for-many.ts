import { closedAnswer } from '#packages/asks'
import { badInput, type FunctionContext, sizeWords, TessaryError } from '#packages/contracts'
import type { DownloadRecord } from '../types/record.ts'

const MANY = 50
const MUCH = 10_000_000_000

/** Asks the person before somebody else saves a large playlist. Throws unless they say yes. */
export async function askForMany(
  { title, items = 0, bytes }: DownloadRecord,
  { caller, ask }: Pick<FunctionContext, 'caller' | 'ask'>,
) {
  if (caller.user || (items <= MANY && bytes <= MUCH)) return
  const answer = await ask({
    title: `Save all ${items} videos of “${title}”?`,
    sub: `About ${sizeWords(bytes)}, into Your work.`,
    why: 'It asks first before a playlist over 50 videos or 10 GB.',
    saidNo: 'You said no. Nothing was saved.',
    answers: [
      { value: 'yes', label: `Save all ${items}`, kind: 'go' },
      { value: 'no', label: 'Don’t save', kind: 'quiet' },
    ],
  })
  if (closedAnswer(answer)) throw new TessaryError('Stopped before you answered.', { status: 499 })
  if (answer.value !== 'yes') throw badInput('Not saved: you said no.')
}
