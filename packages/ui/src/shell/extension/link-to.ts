import { read, readText } from '../../api/door.ts'
import { fewAtOnce } from '../../api/few-at-once.ts'
import type { KnownHere } from '../../api/known.ts'
import { go as lead } from '../../api/place.ts'
import { linkTarget } from '../../kit/markdown/link-target.ts'
import { answerFrame, ownPath } from './answer-frame.ts'
import { callLine } from './call-line.ts'
import type { ExtensionProps } from './extension-screen.tsx'
import type { Opening, ToFrame } from './messages.ts'

export interface FrameLink {
  tell(message: ToFrame): void
  close(): void
}

/** Of one screen. With more, the window itself would hardly answer the person any more. */
const MOST_IN_A_SECOND = 1000

/**
 * Opens a screen in the frame’s page, and does for it what it may ask. One that asks without end is
 * heard no longer, which `onFlood` is told; `onOutside` gets the address of a page that the person
 * pressed a link to.
 */
export function linkTo(
  page: Window,
  extension: ExtensionProps & Omit<Opening, 'id' | 'name' | 'logo' | 'route'>,
  { onFlood, onOutside }: { onFlood(): void; onOutside(address: string): void },
): FrameLink {
  const { id, name, logo, from, route, go, script, theme, under } = extension
  const { port1: port, port2: theirs } = new MessageChannel()
  const closed = new AbortController()
  const reading = fewAtOnce(2)
  const line = callLine(id)
  const tell = (message: ToFrame) => port.postMessage(message)

  const answer = answerFrame(
    {
      async read(route) {
        const path = ownPath(`/${from}/${id}`, route)
        return JSON.parse(await reading(() => readText(path, closed.signal)))
      },
      call: line.call,
      models: () => read('/models/chat'),
      identities: async () => marksFor(id, await read<KnownHere>('/identities')),
      go: lastOf(go),
      lead(place) {
        // Only the person leaves a screen.
        if (!navigator.userActivation.isActive) return
        const target = linkTarget(place)
        if (target && 'address' in target) onOutside(target.address)
        else lead(place)
      },
    },
    tell,
  )
  const second = { began: 0, messages: 0 }

  /** False for one message too many. */
  function isHeard({ timeStamp }: MessageEvent) {
    if (timeStamp - second.began > 1000) Object.assign(second, { began: timeStamp, messages: 0 })
    second.messages++
    if (second.messages <= MOST_IN_A_SECOND) return true
    close()
    onFlood()
    return false
  }
  port.onmessage = (event) => {
    if (isHeard(event)) void answer(event.data)
  }
  // Nobody listens there, but it keeps the window as busy.
  const beside = (event: MessageEvent) => event.source === page && isHeard(event)
  addEventListener('message', beside, { signal: closed.signal })

  const opening: Opening = { id, name, logo, script, route, theme, under }
  // It has no origin that could be named.
  page.postMessage(opening, '*', [theirs])

  function close() {
    closed.abort()
    line.close()
    port.close()
  }
  return { tell, close }
}

/** Moves once for each picture drawn: the window keeps every place that it was at. */
function lastOf(go: (route: string) => void) {
  let last: string | undefined
  return (route: string) => {
    if (last === undefined) {
      requestAnimationFrame(() => {
        if (last !== undefined) go(last)
        last = undefined
      })
    }
    last = route
  }
}

/** Whose extensions the person has besides is not told. */
function marksFor(id: string, known: KnownHere): KnownHere {
  const others = [...known.installed, ...known.local].filter((other) => other !== id)
  const extensions = known.extensions.filter((one) => !others.includes(one.id))
  return { ...known, extensions, installed: [], local: [] }
}
