import type { ProgramResult, Programs } from '#packages/engine'
import { lineHearers } from '../fence/line-hearers.ts'
import { wordsBack } from '../normal/give-back.ts'
import { execRequest, spawnRequest } from '../normal/requests.ts'
import type { ExecAnswer } from '../types/index.ts'
import { abortable } from './abortable.ts'
import type { PlayKit } from './play-kit.ts'
import type { CallOn, Match } from './recorded-answers.ts'

/** Programs that print what was recorded, and leave the files that they made. */
export function playedPrograms(kit: PlayKit): Programs {
  const { dir, options, withIds, answers, names, textBack, putMade } = kit

  function resultOf({ code, out, outFile, err, errFile }: ExecAnswer): ProgramResult {
    const words = (text?: string, file?: string) =>
      names.echo(wordsBack(dir, { text, file }, options))
    return { code: code ?? 1, out: words(out, outFile), err: words(err, errFile) }
  }

  return {
    async exec(command, args, run = {}) {
      const { call, playing } = answers.match(
        'exec',
        execRequest(command, args, run, options),
        () => execRequest(command, args, run, withIds),
      )
      await playing.next()
      putMade(call, call.answer.made)
      return resultOf(call.answer)
    },

    spawn(command, args, run = {}) {
      // A miss is thrown here, not by what it answers.
      const match = answers.match('spawn', spawnRequest(command, args, run, options), () =>
        spawnRequest(command, args, run, withIds),
      )
      const { call } = match
      const hearers = lineHearers()
      const stopping = new AbortController()
      let running = true

      async function play(): Promise<ProgramResult> {
        try {
          await playLines(match, stopping.signal, (line, fromError) =>
            hearers.tell(textBack(line), fromError),
          )
          putMade(call, call.answer.made)
          return resultOf(call.answer)
        } finally {
          running = false
        }
      }

      return {
        onLine: hearers.add,
        done: play(),
        stop: () => stopping.abort(),
        running: () => running,
      }
    },
  }
}

/** Comes back at the program’s end, or as soon as it is stopped. */
async function playLines(
  { call, playing }: Match<CallOn<'spawn'>>,
  stop: AbortSignal,
  tell: (line: string, fromError: boolean) => void,
): Promise<void> {
  const { chunks, stopped } = call.answer
  try {
    for (const [, line, error] of chunks) {
      await playing.next(stop)
      tell(line, error === 1)
    }
    if (stopped === undefined) return await playing.next(stop)
    // It was stopped, and is again: not before.
    playing.end()
    await abortable(() => {}, stop)
  } catch (error) {
    if (!stop.aborted) throw error
  }
}
