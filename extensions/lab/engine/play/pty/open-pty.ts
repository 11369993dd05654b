import { pastRecording, TessaryError } from '#packages/contracts'
import { isRecorded, perEngine } from '#packages/engine'
import { lab } from '../../state/lab.ts'
import type { Pty, PtyRequest } from '../../types/pty.ts'
import { openByHelper } from './helper-pty.ts'
import { openByLibrary } from './library-pty.ts'
import { choosePtyWay } from './pty-way.ts'

const ptyWay = perEngine(() => choosePtyWay())

/**
 * Starts a program on a terminal of its own. One that isn’t there says so in its output and ends with
 * 127. Listen at once: nothing is printed before the next turn of the loop.
 */
export async function openPty(request: PtyRequest): Promise<Pty> {
  if (isRecorded(lab().e.flow)) throw pastRecording('A terminal')
  const { library, helper, why } = await ptyWay()
  if (library) return openByLibrary(library, request)
  if (helper) return openByHelper(helper, request)
  throw new TessaryError(
    `The playground isn’t on this Windows: it needs Windows’ pseudo-terminal (ConPTY), which the Tessary reaches through the in-process library, and that library didn’t load here${why ? ` (${why})` : ''}.`,
    { status: 501 },
  )
}

/** The way in which this computer makes terminals, for the log. */
export async function ptyWords(): Promise<string> {
  return (await ptyWay()).words
}
