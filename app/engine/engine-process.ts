import { isRecord } from '#packages/contracts'
import { type AskedOfHost, answerHost } from '../host/answer-host.ts'
import { placesOf } from '../places.ts'
import type { EngineProcess } from '../platform/types.ts'
import type { Shell } from '../shell.ts'

export interface StartedEngine {
  process: EngineProcess
  /** With the code that it ended with. */
  exited: Promise<unknown>
}

/** Starts one engine process, hands it the door’s token, and answers what it asks of the shell. */
export function launchEngine(
  shell: Shell,
  env: NodeJS.ProcessEnv,
  onPort: (port: number) => void,
): StartedEngine {
  const { platform, token } = shell
  const process = platform.fork(placesOf(platform).engine, { name: 'The Tessary engine', env })
  const exited = Promise.withResolvers<unknown>()
  process.on('exit', exited.resolve)

  const handToken = () => {
    try {
      process.post({ t: 'token', token })
    } catch {
      // The engine asks for it again once it is ready to listen.
    }
  }
  process.on('message', (message) => {
    if (!isRecord(message)) return
    if (message.t === 'token?') handToken()
    else if (message.t === 'host') answerHost(shell, process, message as unknown as AskedOfHost)
    else if (typeof message.port === 'number') onPort(message.port)
  })
  handToken()
  return { process, exited: exited.promise }
}
