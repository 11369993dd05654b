import { call, read, readText } from '../../api/door.ts'
import { fewAtOnce } from '../../api/few-at-once.ts'
import type { KnownHere } from '../../api/known.ts'
import { go as lead } from '../../api/place.ts'
import { answerFrame, ownPath } from './answer-frame.ts'
import type { ExtensionProps } from './extension-screen.tsx'
import type { Opening, ToFrame } from './messages.ts'

export interface FrameLink {
  tell(message: ToFrame): void
  close(): void
}

/** Of all extensions together: the person’s own calls go through the same few connections. */
const calling = fewAtOnce(2)

/** Opens a screen in the frame’s page, and does for it what it may ask. */
export function linkTo(
  page: Window,
  extension: ExtensionProps & Omit<Opening, 'id' | 'name' | 'logo' | 'route'>,
): FrameLink {
  const { id, name, logo, from, route, go, script, theme, under } = extension
  const { port1: port, port2: theirs } = new MessageChannel()
  const closed = new AbortController()
  const reading = fewAtOnce(1)
  const tell = (message: ToFrame) => port.postMessage(message)

  const answer = answerFrame(
    {
      async read(route) {
        const path = ownPath(`/${from}/${id}`, route)
        return JSON.parse(await reading(() => readText(path, closed.signal)))
      },
      call: (name, input) => calling(() => call(name, input, id)),
      models: () => read('/models/chat'),
      identities: async () => marksFor(id, await read<KnownHere>('/identities')),
      go,
      lead(place) {
        // Only the person leaves a screen.
        if (navigator.userActivation.isActive) lead(place)
      },
    },
    tell,
  )
  port.onmessage = ({ data }) => void answer(data)
  const opening: Opening = { id, name, logo, script, route, theme, under }
  // It has no origin that could be named.
  page.postMessage(opening, '*', [theirs])

  return {
    tell,
    close() {
      closed.abort()
      port.close()
    },
  }
}

/** Whose extensions the person has besides is not told. */
function marksFor(id: string, known: KnownHere): KnownHere {
  const others = [...known.installed, ...known.local].filter((other) => other !== id)
  const extensions = known.extensions.filter((one) => !others.includes(one.id))
  return { ...known, extensions, installed: [], local: [] }
}
