import { errorOf, scrubChunks } from '../normal/keep-answer.ts'
import { benchRequest } from '../normal/requests.ts'
import { scrubValue } from '../normal/scrub.ts'
import type { BenchOptions, BenchRequest, Chunk, FlowBench, FlowSeams } from '../types/index.ts'
import type { Recording } from './exchanges.ts'
import { keepMade } from './made-files.ts'

/** The Lab’s runs, kept with the lines that they printed and the files that they made. */
export function recordedBench(
  bench: FlowBench,
  made: NonNullable<FlowSeams['bench']>['made'],
  recording: Recording,
): FlowBench {
  const { options, exchanges } = recording

  async function record(
    run: BenchRequest,
    runOptions: BenchOptions,
    start: (options: BenchOptions) => Promise<unknown>,
  ): Promise<unknown> {
    const request = benchRequest(run, options)
    const exchange = exchanges.begin('bench', { who: 'lab', request })
    const chunks: Chunk[] = []
    const onLine: BenchOptions['onLine'] = (line, isError) => {
      chunks.push(isError ? [exchange.ms(), line, 1] : [exchange.ms(), line])
      runOptions.onLine?.(line, isError)
    }
    let value: unknown
    try {
      value = await start({ ...runOptions, onLine })
    } catch (error) {
      exchange.keep(() => ({
        answer: { error: errorOf(error, options), chunks: scrubChunks(chunks, options) },
      }))
      throw error
    }
    exchange.keep(() => ({
      answer: {
        value: scrubValue(value, options),
        chunks: scrubChunks(chunks, options),
        made: keepMade(made(run.experiment, value), recording),
      },
    }))
    return value
  }

  return {
    file(experiment, file, args = [], runOptions) {
      const run: BenchRequest = { kind: 'file', experiment, file, args, by: runOptions.by }
      return record(run, runOptions, (heard) => bench.file(experiment, file, args, heard))
    },
    snippet(experiment, code, runOptions) {
      const run: BenchRequest = { kind: 'snippet', experiment, code, by: runOptions.by }
      return record(run, runOptions, (heard) => bench.snippet(experiment, code, heard))
    },
  }
}
