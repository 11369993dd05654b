import type { EventBatch } from '#packages/contracts'

/**
 * Takes the door’s event stream piece by piece, and answers the batches that are whole. Whatever
 * else the stream says only keeps it open.
 */
export function batchReader() {
  let rest = ''

  return (piece: string): EventBatch[] => {
    const messages = (rest + piece).split('\n\n')
    rest = messages.pop() ?? ''
    return messages.flatMap((message) =>
      message.startsWith('data: ') ? [JSON.parse(message.slice('data: '.length))] : [],
    )
  }
}
