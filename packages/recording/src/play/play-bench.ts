import { errorBack } from '../normal/give-back.ts'
import { benchRequest } from '../normal/requests.ts'
import { unscrubValue } from '../normal/scrub.ts'
import type { BenchOptions, BenchRequest, FlowBench } from '../types/index.ts'
import type { PlayKit } from './play-kit.ts'

type Runs = ReturnType<NonNullable<FlowBench['recordedRuns']>>

/** The Lab’s runs as they were recorded; `runs` are those of the home with which the recording ended. */
export function playedBench(kit: PlayKit, runs: Runs): FlowBench {
  const { options, withIds, answers, textBack, putMade } = kit
  let runsBack: Runs | undefined

  async function play(run: BenchRequest, onLine: BenchOptions['onLine']): Promise<unknown> {
    const { call, playing } = answers.match('bench', benchRequest(run, options), () =>
      benchRequest(run, withIds),
    )
    const { answer } = call
    for (const [, line, error] of answer.chunks) {
      await playing.next()
      onLine?.(textBack(line), error === 1)
    }
    await playing.next()
    if ('error' in answer) throw errorBack(answer.error, options)
    putMade(call, answer.made)
    return valueBack(answer.value)
  }

  function valueBack(value: unknown): unknown {
    const json = JSON.stringify(unscrubValue(value, options))
    return json === undefined ? undefined : JSON.parse(kit.names.echo(json))
  }

  return {
    file: (experiment, file, args = [], { by, onLine }) =>
      play({ kind: 'file', experiment, file, args, by }, onLine),
    snippet: (experiment, code, { by, onLine }) =>
      play({ kind: 'snippet', experiment, code, by }, onLine),
    recordedRuns() {
      runsBack ??= unscrubValue(runs, options) as Runs
      return runsBack
    },
  }
}
