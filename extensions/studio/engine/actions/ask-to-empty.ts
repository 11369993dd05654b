import { closedAnswer } from '#packages/asks'
import {
  count,
  type FunctionContext,
  type FunctionResult,
  TessaryError,
  upperFirst,
} from '#packages/contracts'
import { platformWords } from '#packages/os'
import { library } from '../library/library.ts'
import { emptyTrash } from '../pipeline/trash.ts'
import { changed } from '../state/studio.ts'
import { bytesOf } from '../views/adding.ts'

/** Deletes what is in the Trash now, once the person said yes. What comes in meanwhile stays. */
export async function askToEmpty({ ask }: Pick<FunctionContext, 'ask'>): Promise<FunctionResult> {
  const { trash } = platformWords()
  const items = library()
    .list()
    .filter(({ state }) => state === 'trash')
  if (items.length === 0) return { summary: `${upperFirst(trash)} is already empty.` }

  const saidNo = `You said no. Everything is still in ${trash}.`
  const answer = await ask({
    title: `Delete ${count(items.length, 'item')} for good?`,
    sub: `Studio’s Trash holds ${sizeWords(bytesOf(items))}. Once it is emptied, they can’t be brought back.`,
    answers: [
      { value: 'yes', label: `Empty ${trash}`, kind: 'go' },
      { value: 'no', label: 'Not now', kind: 'quiet' },
    ],
    why: 'Studio always asks before it deletes anything for good.',
    saidNo,
  })
  if (closedAnswer(answer)) throw new TessaryError('Stopped before you answered.', { status: 499 })
  if (answer.value !== 'yes') {
    const summary = 'Left as it is: you said no.'
    return { state: 'failed', summary, error: { line: saidNo } }
  }
  const { deleted, bytes } = await emptyTrash(items.map(({ id }) => id))
  changed('dups')
  // Restored meanwhile, or deleted by the same question asked twice.
  if (deleted === 0) return { summary: `None of them is in ${trash} any more.` }
  return { summary: `Deleted ${count(deleted, 'item')} for good, ${sizeWords(bytes)}` }
}

/** "2.5 GB", "12 MB"; what is smaller is "1 MB". */
export function sizeWords(bytes: number): string {
  if (bytes >= 1e9) return `${(Math.round(bytes / 1e8) / 10).toFixed(1)} GB`
  return `${Math.max(1, Math.round(bytes / 1e6))} MB`
}
