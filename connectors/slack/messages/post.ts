import { onlyOnce } from '#packages/engine'
import { client } from '../client/index.ts'
import { escaped } from './plain-text.ts'

/** Posts as the person; `thread` is the `ts` of the thread’s first message. */
export async function post(channel: string, text: string, thread?: string) {
  return onlyOnce(
    'It may be sent. Look in Slack before sending it again.',
    client.call<{ channel?: string; ts?: string }>(
      'chat.postMessage',
      { channel, text: escaped(text), thread_ts: thread },
      true,
    ),
  )
}
