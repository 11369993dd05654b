import { onlyOnce } from '#packages/engine'
import { client } from '../client/index.ts'
import { refusalOf } from '../client/method.ts'
import { escaped } from './plain-text.ts'

/** After these words it may be sent all the same; after any other of Slack’s it isn’t. */
const UNSURE = ['fatal_error', 'internal_error', 'request_timeout', 'service_unavailable']

/** Posts as the person; `thread` is the `ts` of the thread’s first message. */
export async function post(channel: string, text: string, thread?: string) {
  const message = { channel, text: escaped(text), thread_ts: thread }
  const posting = client.call<{ channel?: string; ts?: string }>('chat.postMessage', message, true)
  const refusal = await posting.then(() => undefined, refusalOf)
  if (refusal && !UNSURE.includes(refusal)) return posting
  return onlyOnce('It may be sent. Look in Slack before sending it again.', posting)
}
