import type { HelperOptions } from '#packages/helpers'
import { helperName } from '../../assistants/models.ts'
import { code } from '../../bound.ts'
import { CLOUD_LINES } from '../../thread/cloud-lines.ts'
import type { CodeSession } from '../../types.ts'
import { type LiveTurn, READ, STOPPED, sessionIn, type TurnEnd } from '../live.ts'
import { put } from '../rows.ts'
import { write } from '../thread.ts'

/** Sends a turn’s words to Claude’s cloud, where the work goes on without this computer. */
export async function cloudTurn(
  { id, run, cloud, helper }: CodeSession,
  turn: LiveTurn,
  words: string,
  options: Pick<HelperOptions, 'folder' | 'env' | 'bin'>,
): Promise<TurnEnd> {
  const { cloudStart, cloudSend } = turn.mod
  if (!cloudStart || !cloudSend) {
    return failed(`${helperName(helper)} here has no way to Claude’s cloud.`)
  }
  turn.abort = new AbortController()
  const signal = AbortSignal.any([turn.abort.signal, code().e.runs.signalOf(run)])
  const more = { ...options, signal, onEvent() {}, words }
  const answer = await (cloud ? cloudSend({ ...more, id: cloud.id }) : cloudStart(more))

  const session = sessionIn(turn, id)
  if (!session) return STOPPED
  if (answer.ok) {
    turn.opening = READ
    if (!cloud) put({ ...session, cloud: { id: answer.id, url: answer.url } })
  }
  if (signal.aborted) return STOPPED
  if (!answer.ok) return failed(answer.text)
  for (const note of answer.notes) write.note(session, turn.n, note, 'info')
  const summary = cloud ? CLOUD_LINES.told : CLOUD_LINES.started
  write.note(session, turn.n, summary, 'done')
  return { ok: true, text: '', stopped: false, summary }
}

function failed(detail: string): TurnEnd {
  return { ok: false, text: '', stopped: false, plain: true, detail }
}
