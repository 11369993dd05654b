import type { TalkTurn } from '#packages/agent/src/inside/types.ts'
import type { Handback } from '#packages/contracts'
import type { MadeItem, Step, StoryItem, ThreadItem, Work } from '../items.ts'

export interface TalkShown {
  items: ThreadItem[]
  made: MadeItem[]
}

/** One turn of an agent as a thread shows it; `n` is its place among the turns, from 1. */
export function talkItems(turn: TalkTurn, n: number, isLast: boolean): TalkShown {
  const { asked, state, started, ended = started, line, steers, handback } = turn
  const anchor = `r-${n}`
  const things = handback ? thingsIn(handback, ended, anchor) : []
  const steps = turn.steps as Step[]
  const items: ThreadItem[] = [{ kind: 'me', text: asked, at: started }]

  // What was said while it worked stands where it was read.
  let from = 0
  for (const { text, step, next } of steers) {
    const to = Math.min(step ?? from, steps.length)
    if (to > from) items.push(partOf(turn, from, to))
    from = Math.max(from, to)
    items.push({ kind: 'me', text, at: started, steer: next ? { next } : { step } })
  }
  if (from < steps.length || state === 'working' || state === 'stopped') {
    items.push(storyOf(turn, steps.slice(from)))
  }

  if (state === 'failed') {
    const again = isLast ? asked : undefined
    items.push({ kind: 'failed', anchor, line: line ?? 'It didn’t work.', again })
  } else if (handback) {
    const end = endOf(turn, handback, things)
    const ids = end ? [] : things.map(({ id }) => id)
    if (handback.said || ids.length > 0) {
      items.push({ kind: 'reply', anchor, markdown: handback.said, made: ids })
    }
    if (end) items.push({ kind: 'work', work: end })
  }
  return { items: items.map((item) => ({ ...item, turn: n })), made: things }
}

/** The whole turn’s story, without the steps that stand further up. */
function storyOf(turn: TalkTurn, steps: Step[]): StoryItem {
  const { run, state, started, ended, now = 'Working', cost } = turn
  const secs = ended === undefined ? undefined : Math.max(1, Math.round((ended - started) / 1000))
  const shared = { kind: 'story', id: run, steps, started, secs, cost } as const
  if (state === 'working') return { ...shared, state, summary: now }
  if (state === 'stopped') return { ...shared, state, summary: 'Stopped' }
  return { ...shared, state: 'done', summary: cameOf(steps) }
}

function partOf({ run, started, steps }: TalkTurn, from: number, to: number): StoryItem {
  const part = steps.slice(from, to) as Step[]
  const id = `${run}:${from}`
  return { kind: 'story', id, steps: part, state: 'done', started, summary: cameOf(part) }
}

function cameOf(steps: readonly Step[]): string {
  const last = steps.findLast(({ state }) => state !== 'doing')
  if (!last) return 'Thought about it'
  const text = last.text.replace(/\.$/, '')
  return last.state === 'failed' ? `Couldn’t: ${text}` : text
}

/** A card for what words alone don’t tell: what was changed, what it looks like, what it needs. */
function endOf(turn: TalkTurn, handback: Handback, made: readonly MadeItem[]): Work | undefined {
  const { run, state, started, ended = started } = turn
  const { changed, needs, opens, picture } = handback
  if (changed.length === 0 && !needs && !picture) return undefined
  const titles = new Map(made.map(({ id, name }) => [id, name]))
  const titleOf = (thing: string) => titles.get(thing) ?? thing
  return {
    id: `${run}:end`,
    app: made[0]?.app ?? '',
    title: made.length > 0 ? made.map(({ name }) => name).join(', ') : 'What came of it',
    state: state === 'stopped' ? 'stopped' : 'done',
    started,
    secs: Math.round((ended - started) / 1000),
    steps: [],
    made: made.map(({ id }) => id),
    end: {
      said: '',
      changed,
      needs,
      opens: opens.map(({ thing, link }) => ({ thing, title: titleOf(thing), link })),
      picture: picture && { src: picture.src, alt: picture.alt, title: titleOf(picture.thing) },
    },
  }
}

function thingsIn({ things, opens, picture }: Handback, at: number, shown: string): MadeItem[] {
  return things.map(({ id, kind, title }) => {
    // A thing’s id begins with its app.
    const [app = ''] = id.split(':')
    const open = opens.find(({ thing }) => thing === id)?.link ?? ''
    const src = picture?.thing === id ? picture.src : undefined
    return {
      id,
      name: title,
      kind,
      app,
      at,
      open,
      src,
      shown,
      thing: { id, app, kind, title, open },
    }
  })
}
