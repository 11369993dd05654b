import type { Ask } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { bytesWords } from '../runs/words.ts'
import { lab } from '../state/lab.ts'

const TITLE = 'Get Python ready for Lab?'

/** The ask that waits, maybe since before a restart. */
export function waitingAsk(): Ask | undefined {
  return lab()
    .e.asks.waiting()
    .find(({ app, title }) => app === 'lab' && title === TITLE)
}

/** Asks before so much of a disk is taken that has little left. */
export function askForRoom(needed: number, free: number): Ask {
  const { computer } = platformWords()
  const [size, room] = [`about ${bytesWords(needed)}`, bytesWords(free)]
  const ask = {
    app: 'lab',
    title: TITLE,
    sub: `Lab’s Python takes ${size}; this ${computer} has ${room} free.`,
    facts: [
      { label: 'Needs', value: size },
      { label: `Free on this ${computer}`, value: room },
    ],
    answers: [
      { value: 'yes', label: 'Get it ready', kind: 'go' as const },
      { value: 'no', label: 'Not now', kind: 'quiet' as const },
    ],
    why: `Lab asks first when this ${computer} has under 10 GB free.`,
    saidNo: 'Python isn’t set up. Lab asks again the next time it starts.',
  }
  return waitingAsk() ?? lab().e.asks.add(ask)
}
