import { unscrubText } from '../normal/scrub.ts'
import type { NormaliseOptions, RecordedCall } from '../types/index.ts'
import type { Pace } from './pace.ts'
import type { PlayedNames } from './played-names.ts'
import { putMade } from './put-made.ts'
import type { RecordedAnswers } from './recorded-answers.ts'

/** What every seam of a replay answers from. */
export interface PlayKit {
  /** The recording’s folder. */
  dir: string
  options: NormaliseOptions
  /** The same, for requests whose ids stay whole. */
  withIds: NormaliseOptions
  answers: RecordedAnswers
  names: PlayedNames
  pace: Pace
  /** A recorded text as this run has it. */
  textBack(text: string): string
  /** Puts back what the call made. Throws a miss for files that lie elsewhere. */
  putMade(call: RecordedCall, made: Record<string, string> | undefined): void
}

export function playKit(kit: Omit<PlayKit, 'textBack' | 'putMade'> & { home: string }): PlayKit {
  const { dir, home, options, answers, names } = kit
  const textBack = (text: string) => names.echo(unscrubText(text, options))
  return {
    ...kit,
    textBack,
    putMade({ seam, request }, made) {
      const path = putMade(made, { dir, home, textBack })
      if (path === undefined) return
      const diff = [
        { path, recorded: 'a file that it made', now: 'a place that isn’t this home’s' },
      ]
      throw answers.noted({ seam, request, nearest: request, diff })
    },
  }
}
