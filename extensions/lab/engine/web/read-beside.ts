import { join } from 'node:path'
import { messageOf, TessaryError } from '#packages/contracts'
import { codeChild } from '#packages/sandbox'
import { type ReadForm, readForm, type ToReader } from './read-form.ts'

/** Letters that are read in some 50 ms. */
const SHORT = 300_000

const MOST_MS = 60_000

/**
 * A page’s words or tables. A long page is read in a process of its own: nobody waits for it, and
 * one that was written to fill the memory ends that process alone.
 */
export async function readMarkup(request: ToReader): Promise<ReadForm> {
  try {
    return request.html.length > SHORT ? await readBeside(request) : readForm(request)
  } catch (error) {
    if (error instanceof TessaryError) throw error
    throw new TessaryError(`${request.url} is too long to be read here.`, {
      fix: 'Fetch it as html, and read that in Python.',
      detail: messageOf(error),
      status: 413,
    })
  }
}

async function readBeside(request: ToReader): Promise<ReadForm> {
  const child = codeChild({ script: join(import.meta.dirname, 'page-reader.ts') })
  try {
    const answer = await child.ask(JSON.stringify(request), MOST_MS)
    if ('lost' in answer) throw new Error(`its reader ended: ${answer.lost}`)
    return JSON.parse(answer.text) as ReadForm
  } finally {
    child.stop()
  }
}
