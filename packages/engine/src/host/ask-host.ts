import type {
  AskHost,
  HostKind,
  HostRequest,
  HostRequests,
  ParentPort,
  Ring,
  RingAnswer,
} from '../types/host.ts'
import { messageIn, parentPort } from './parent-port.ts'

interface Waiting {
  kind: HostKind
  /** None where a person answers. */
  timer?: NodeJS.Timeout
  resolve(value: unknown): void
  reject(error: Error): void
}

interface Line {
  /** How many requests were sent. */
  sent: number
  /** By id. */
  waiting: Map<string, Waiting>
}

/** A process has one port at most; it is listened to from the first request on. */
const lines = new WeakMap<ParentPort, Line>()

/** Asks the desktop shell for what only it can do. */
export const askHost: AskHost = (kind, body, ms = limitOf(kind, body)) => {
  const port = parentPort()
  if (!port) return Promise.reject(new Error('The Tessary’s app isn’t around this engine.'))
  const line = lines.get(port) ?? openLine(port)

  return new Promise((resolve, reject) => {
    const id = `h${process.pid}-${++line.sent}`
    const late = () => {
      line.waiting.delete(id)
      const seconds = Math.round(ms / 1000)
      reject(new Error(`The Tessary didn’t answer in ${seconds} s (${kind}).`))
    }
    const timer = ms === Infinity ? undefined : setTimeout(late, ms).unref()
    line.waiting.set(id, { kind, timer, resolve: resolve as Waiting['resolve'], reject })
    port.postMessage({ t: 'host', id, kind, body } satisfies HostRequest)
  })
}

export function hasHost() {
  return parentPort() !== undefined
}

/** Rings the desktop; undefined without a shell. */
export function desktopRing(): ((ring: Ring) => Promise<RingAnswer>) | undefined {
  return hasHost() ? (ring) => askHost('ring', ring) : undefined
}

/** Seals texts with the safe storage of the operating system; undefined without a shell. */
export function hostSealer() {
  if (!hasHost()) return undefined
  return {
    seal: (text: string) => askHost('secret.seal', { text }),
    open: (text: string) => askHost('secret.open', { text }),
  }
}

/** The shell may take a page’s whole time limit, and needs some time around it. */
function limitOf<Kind extends HostKind>(kind: Kind, body: HostRequests[Kind]['body']) {
  // The person may leave the picker open as long as they like.
  if (kind === 'files.pick') return Infinity
  return kind === 'web.render' && 'timeout' in body ? body.timeout + 15_000 : 90_000
}

function openLine(port: ParentPort): Line {
  const line: Line = { sent: 0, waiting: new Map() }
  lines.set(port, line)
  port.on('message', (received) => {
    const { t, id, ok, value, error } = messageIn(received) ?? {}
    const waiting = t === 'host' && typeof id === 'string' && line.waiting.get(id)
    if (!waiting) return
    line.waiting.delete(id)
    clearTimeout(waiting.timer)
    if (ok === true) waiting.resolve(value)
    else waiting.reject(new Error(String(error || `The Tessary couldn’t do ${waiting.kind}.`)))
  })
  return line
}
