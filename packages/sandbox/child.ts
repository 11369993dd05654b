import { channel, pipeToEngine } from '#packages/extension-sdk/src/channel.ts'
import { type FromCode, MOST_LETTERS, type ToCode } from './src/types.ts'

/*
 * What a script of `codeChild` imports. It starts for every run and every design, so this loads
 * nothing but its pipe.
 */

/**
 * Has `answer` make the answer to each request of the engine; the next one comes once this one is
 * answered. What it throws fails that request alone.
 */
export function answerRequests(answer: (request: string) => string | Promise<string>) {
  const pipe = pipeToEngine()
  if (!pipe) throw new Error('This script is started by codeChild.')
  const engine = channel(pipe, (message) => void reply(message as ToCode), { sent: MOST_LETTERS })
  pipe.on('close', () => process.exit())

  async function reply({ request }: ToCode) {
    try {
      tell({ answer: await answer(request) })
    } catch (error) {
      tell({ error: error instanceof Error ? error.message : String(error) })
    }
  }
  function tell(message: FromCode) {
    engine.send(message)
  }
  tell({ answer: '' })
}
