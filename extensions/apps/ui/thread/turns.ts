import type { MakingThread, ThreadWords } from '../../engine/types/making.ts'

export type Line = MakingThread['milestones'][number]

/** What stands in a turn between the person’s words and the answer. */
export type TurnPart =
  | { kind: 'lines'; key: string; lines: Line[] }
  | { kind: 'picture'; key: string; look: Line; picture: string }
  | { kind: 'steer'; key: string; words: ThreadWords }

export interface MakingTurn {
  key: string
  opening?: ThreadWords
  parts: TurnPart[]
  reply?: ThreadWords
}

/** The thread turn by turn: what was asked, what came of it in order, and the answer. */
export function turnsOf({ said: words, milestones, ended }: MakingThread): MakingTurn[] {
  const numbers = new Set([...words, ...milestones].map(({ n }) => n))
  return [...numbers]
    .toSorted((one, other) => one - other)
    .map((n) => {
      const own = words.filter((entry) => entry.n === n)
      const steers = own.filter(({ steer }) => steer)
      return {
        key: `${n}`,
        opening: own.find(({ you, steer }) => you && !steer),
        parts: partsOf(
          steers,
          milestones.filter((milestone) => milestone.n === n),
        ),
        // The last lines come of the look at the folder after the answer. A coding helper also
        // answers why it failed, which stands at the thread’s end already.
        reply: own.findLast(({ you, text }) => !you && !(ended?.n === n && ended.line === text)),
      }
    })
}

function partsOf(steers: ThreadWords[], lines: Line[]): TurnPart[] {
  const parts: TurnPart[] = []
  const rest = [...steers]
  for (const line of lines) {
    while (rest[0] && rest[0].at < line.at) parts.push(steerOf(rest.shift() as ThreadWords))
    const last = parts.at(-1)
    if (line.picture) {
      parts.push({ kind: 'picture', key: line.key, look: line, picture: line.picture })
    } else if (last?.kind === 'lines') last.lines.push(line)
    else parts.push({ kind: 'lines', key: line.key, lines: [line] })
  }
  return [...parts, ...rest.map(steerOf)]
}

function steerOf(words: ThreadWords): TurnPart {
  return { kind: 'steer', key: words.key, words }
}
