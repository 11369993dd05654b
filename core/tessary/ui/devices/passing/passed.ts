import { inWords } from '#packages/contracts'
import type { TalkEntry } from '../../../engine/types/chats.ts'
import { nameOf } from '../../people/talks.ts'
import type { TessaryView } from '../../views.ts'

/** Something that passed between devices, as often as it did. */
export interface Passed {
  words: string
  times: number
  /** The last time. */
  at: number
}

/** Phones ask the same again and again: it stands once, and the newest comes first. */
const MOST = 30

export function withPassed(
  before: readonly Passed[],
  entries: readonly TalkEntry[],
  view: People,
  at: number,
): Passed[] {
  const passed = new Map(before.map((one) => [one.words, one]))
  for (const entry of entries) {
    const words = passedWords(entry, view)
    const { times = 0 } = passed.get(words) ?? {}
    passed.delete(words)
    passed.set(words, { words, times: times + (entry.n ?? 1), at })
  }
  return [...passed.values()].sort((a, b) => b.at - a.at).slice(0, MOST)
}

type People = Pick<TessaryView, 'phones' | 'macs' | 'friends'>

/** What a phone did with what it asked for. */
const ASKED: Record<string, string | undefined> = {
  today: 'looked at what is on today',
  island: 'looked at your devices',
  threads: 'looked at your threads',
  thread: 'read a thread',
  file: 'got a file',
  asks: 'looked at what waits for you',
  answer: 'answered what waited for you',
  runs: 'looked at what ran',
  signals: 'looked for news',
  stop: 'stopped some work',
  mark: 'put a message away',
  inbox: 'looked at your inbox',
}

function passedWords(entry: TalkEntry, view: People): string {
  const { kind, from, to, who, asked = '', part, of } = entry
  const sender = nameFor(from, view, who) ?? 'A device of yours'
  const receivers = inWords(to.map((id) => nameFor(id, view, who) ?? 'a device of yours'))
  switch (kind) {
    case 'request':
      return `${sender} ${ASKED[asked] ?? 'asked this computer something'}`
    case 'response':
      return `This computer answered ${receivers}`
    case 'turn':
      return `${sender} wrote in a thread`
    case 'upload-part':
      return part && of ? `${sender} sends a file in ${of} parts` : `${sender} sends a file`
    case 'upload-done':
      return `${sender} sent a file`
    case 'events':
      return `This computer told ${receivers} what changed`
    case 'on':
      return `${sender} came on`
    case 'off':
      return `${sender} went off`
    case 'message':
      return from === 'mac' ? `A message went to ${receivers}` : `A message came from ${sender}`
    case 'receipt':
      return `${sender} got your message`
    case 'ring':
      return `This computer rang ${receivers}`
  }
}

/** Of somebody else’s device one hears whose it is. */
function nameFor(id: string, { phones, macs, friends }: People, who?: string) {
  if (who) return nameOf(friends.find(({ handle }) => handle === who) ?? { handle: who })
  return [...phones, ...macs].find((device) => device.id === id)?.name || undefined
}
