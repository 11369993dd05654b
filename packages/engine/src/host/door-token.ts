import { randomBytes } from 'node:crypto'
import type { DoorToken, EngineHandshake, ParentPort } from '../types/host.ts'
import { messageIn, parentPort } from './parent-port.ts'

interface DoorTokenOptions {
  env?: Record<string, string | undefined>
  /** Null for none. */
  port?: ParentPort | null
  make?(): string
}

/**
 * The token that every request to the door must carry: the shell’s where there is one, however
 * long it takes, else the environment’s, else a new one. It always leaves the environment, so
 * that nothing the engine starts inherits it.
 */
export async function doorToken({
  env = process.env,
  port = parentPort() ?? null,
  make = () => randomBytes(24).toString('hex'),
}: DoorTokenOptions = {}): Promise<DoorToken> {
  const envToken = env.TESSARY_TOKEN
  delete env.TESSARY_TOKEN
  if (port) return { token: await tokenFrom(port), from: 'app' }
  if (envToken) return { token: envToken, from: 'env' }
  return { token: make(), from: 'made' }
}

/** Tells the shell where the door listens. */
export function tellPort(port: number) {
  parentPort()?.postMessage({ port } satisfies EngineHandshake)
}

function tokenFrom(port: ParentPort) {
  return new Promise<string>((resolve) => {
    port.on('message', (received) => {
      const { t, token } = messageIn(received) ?? {}
      if (t === 'token' && typeof token === 'string' && token) resolve(token)
    })
    port.postMessage({ t: 'token?' } satisfies EngineHandshake)
  })
}
